"""What the game expects of each vehicle, plane and ship. Lengths are in the file's own units, +X ahead, +Y up.

The game scales a file so that its longer side gets the drawn length; so a unit is another length in every file: see metres().
"""
VEHICLE, PLANE, SHIP = 'machines', 'air', 'sea'         # also the folders
DRAWN = 1.45 / 1.7                                      # the lengths below are stated larger than they are drawn

# id: folder, size of the box (x, y, z), length of its longer side in metres, depth in the water
HULLS = {
    'armoured_car': (VEHICLE, (2, 0.8582, 0.9126), 4.5, 0),
    'medium_tank': (VEHICLE, (2, 0.9351, 0.7985), 5.6, 0),
    'heavy_tank': (VEHICLE, (2, 0.8155, 0.8008), 7.1, 0),
    'flak_halftrack': (VEHICLE, (2, 0.7449, 0.7676), 4.8, 0),
    'heavy_artillery': (VEHICLE, (2, 0.5272, 0.7977), 5.5, 0),
    'bomber': (PLANE, (1.5497, 0.4677, 2), 7, 0),
    'fighter': (PLANE, (1.5386, 0.5434, 2), 5, 0),
    'battleship': (SHIP, (1.98, 0.4016, 0.2985), 12, 0.061),
    'destroyer': (SHIP, (1.98, 0.4621, 0.262), 9, 0.059),
    'landing_craft': (SHIP, (1.5, 0.4832, 0.4544), 6, 0.111),
    'motor_trawler': (SHIP, (1.5, 0.7269, 0.4605), 5, 0.09),
    'submarine': (SHIP, (1.98, 0.4526, 0.3055), 8, 0.107),
    'reed_boat': (SHIP, (1.2, 0.5515, 0.3549), 3, 0.056),
    'fishing_canoe': (SHIP, (1.2, 0.6549, 0.2134), 3, 0.048),
    'transport_raft': (SHIP, (1.6, 1.0546, 0.7562), 4, 0.072),
    'war_galley': (SHIP, (1.9, 1.0596, 1.1174), 7, 0.077),
    'fishing_boat': (SHIP, (1.3, 0.9284, 0.9885), 3.5, 0.078),
    'transport_galley': (SHIP, (1.8, 1.1888, 1.4418), 6, 0.099),
    'trireme': (SHIP, (1.98, 0.7395, 0.9763), 8, 0.051),
    'fishing_cog': (SHIP, (1.4, 0.9632, 0.6234), 4, 0.08),
    'transport_cog': (SHIP, (1.8, 1.2081, 0.8451), 6, 0.093),
    'war_cog': (SHIP, (1.98, 1.3309, 0.9049), 7, 0.096),
    'fishing_caravel': (SHIP, (1.5, 1.2012, 0.5613), 4.5, 0.081),
    'transport_carrack': (SHIP, (1.9, 1.4078, 0.6725), 7, 0.085),
    'galleon': (SHIP, (1.98, 1.2152, 0.5689), 9, 0.054),
    'steam_trawler': (SHIP, (1.5, 0.5888, 0.5318), 5, 0.076),
    'steam_transport': (SHIP, (1.98, 0.6527, 0.2996), 7, 0.064),
    'ironclad': (SHIP, (1.98, 0.6012, 0.4244), 9, 0.06),
    'torpedo_boat': (SHIP, (1.8, 0.4731, 0.2557), 6, 0.057),
    'hover_scout': (VEHICLE, (2, 1.0739, 1.344), 4.5, 0),
    'hover_tank': (VEHICLE, (2, 0.5665, 0.917), 8.4, 0),
    'walker': (VEHICLE, (2, 1.7348, 1.5501), 5, 0),
    'skyguard': (VEHICLE, (2, 1.3326, 1.1281), 5, 0),
    'missile_launcher': (VEHICLE, (2, 1.4326, 1.1035), 5.5, 0),
    'jet_fighter': (PLANE, (2, 0.5143, 1.4629), 5.5, 0),
    'railgun_battleship': (SHIP, (1.98, 0.6096, 0.3576), 13, 0.061),
    'stealth_bomber': (PLANE, (0.9038, 0.0869, 2), 7.5, 0),
    'harvester': (SHIP, (2, 1.1172, 0.6603), 6, 0.38),
    'hover_transport': (SHIP, (1.98, 0.5803, 1.0023), 7, 0.053),
    'missile_destroyer': (SHIP, (2, 0.7036, 0.3263), 9.5, 0.12),
    'attack_submarine': (SHIP, (1.98, 0.394, 0.1862), 8.5, 0.119),
    'recon_vehicle': (VEHICLE, (2, 1.3923, 0.9466), 4.5, 0),
    'stealth_submarine': (SHIP, (2, 0.7091, 0.4945), 8.5, 0.42),
    'main_battle_tank': (VEHICLE, (2, 0.5986, 0.8284), 7.3, 0),
    'heavy_battle_tank': (VEHICLE, (2, 0.5801, 0.8019), 8.1, 0),
    'laser_air_defence': (VEHICLE, (2, 1.3781, 1.069), 5, 0),
    'railgun_artillery': (VEHICLE, (2, 1.5298, 0.5592), 5.5, 0),
    'drone_fighter': (PLANE, (1.9312, 0.538, 2), 5.5, 0),
    'orbital_bomber': (PLANE, (2, 0.3108, 1.8717), 7.5, 0),
    'factory_trawler': (SHIP, (2, 1.148, 0.5228), 5, 0.179),
    'landing_ship': (SHIP, (1.98, 0.6799, 0.4497), 7, 0.073),
    'missile_cruiser': (SHIP, (2, 0.7783, 0.3159), 11, 0.102),
    'laser_frigate': (SHIP, (2, 0.6531, 0.6772), 9.5, 0.166),
}

# id: (pivot, kick of the barrel or None)
TURRETS = {
    'medium_tank': ((-.178, .511, 0), (-.1, 0, 0)),
    'heavy_tank': ((-.338, .442, 0), (-.1, 0, 0)),
    'hover_tank': ((-.33, .353, 0), (-.1, 0, 0)),
    'recon_vehicle': ((.056, .637, 0), (-.05, 0, 0)),
    'armoured_car': ((-.005, .65, 0), (-.05, 0, 0)),
    'skyguard': ((-.13, .477, 0), (-.05, 0, 0)),
    'missile_launcher': ((-.334, .468, 0), None),
    'main_battle_tank': ((-.378, .338, 0), (-.1, 0, 0)),
    'heavy_battle_tank': ((-.377, .337, 0), (-.1, 0, 0)),
    'heavy_artillery': (None, (-.12, 0, 0)),
    'flak_halftrack': ((-.394, .387, 0), (-.042, -.028, 0)),
}


def row(first, last, count, y, radius):
    """Wheels at even distances."""
    return [(first + (last - first) * i / (count - 1), y, 0, radius) for i in range(count)]


def mirrored(*hubs):
    return [(x, y, side * z, 0) for x, y, z in hubs for side in (-1, 1)]


WHEELS, PROPELLERS, FANS = 1, 2, 3      # turn about z, about x, about y
# id: (kind, part number, hubs as x, y, z, radius); x says nothing for propellers, z nothing for wheels
SPIN = {
    'armoured_car': (WHEELS, 3, [(x, .1815, 0, .1843) for x in (.5812, .0452, -.4238)]),
    'bomber': (PROPELLERS, 1, mirrored((0, .1021, .2384), (0, .1021, .4901))),
    'fighter': (PROPELLERS, 1, [(0, .2284, 0, 0)]),
    'flak_halftrack': (WHEELS, 3, [(.6659, .1686, 0, .1542)] + row(.0235, -.7795, 5, .1301, .106)),
    'heavy_artillery': (WHEELS, 3, [(.0465, .157, 0, .1391)]),
    'heavy_battle_tank': (WHEELS, 3, row(.1775, -.7922, 7, .0736, .0658) + [(.2987, .1273, 0, .0658), (-.9134, .1273, 0, .0623)]),
    'heavy_tank': (WHEELS, 3, row(.154, -.7707, 8, .0915, .0826) + [(.3015, .1505, 0, .0866), (-.9084, .1564, 0, .0826)]),
    'hover_scout': (FANS, 1, mirrored((.5435, .213, .4565), (-.5435, .213, .4565))),
    'hover_tank': (FANS, 3, mirrored((.198, .1096, .3147), (-.6954, .1096, .3147))),
    'hover_transport': (PROPELLERS, 1, mirrored((0, .3825, .2374))),
    'main_battle_tank': (WHEELS, 3, row(.1483, -.7703, 6, .078, .0689) + [(.2823, .1374, 0, .0727), (-.9043, .1374, 0, .0689)]),
    'missile_launcher': (WHEELS, 3, row(.6059, -.6672, 6, .1106, .097) + [(.8181, .2046, 0, .1152), (-.8794, .2046, 0, .1091)]),
    'recon_vehicle': (WHEELS, 3, [(x, .1891, 0, .192) for x in (.52, .008, -.504)]),
    'skyguard': (WHEELS, 3, row(.5942, -.6812, 6, .1087, .0957) + [(.7971, .1986, 0, .1101), (-.8841, .1986, 0, .1043)]),
}

# id: height of the hips; legs begin below them
LEGS = {'walker': .82}

# siege engines, guns and carts: (longer side, drawn length as stated, wheels (x, y, radius), hinge of the arm); none: true metres
ENGINES = {
    'catapult': (1.6, 5.0, [(-.3351, .1177, .1195), (.5909, .1177, .1195)], (-.036, .291)),
    'mangonel': (1.8, 5.3, [(-.3514, .1232, .1251), (.6616, .1232, .1251)], (.066, .32)),
    'trebuchet': (1.6, 6.0, [], (.169, 1.482)),
    'siege_ram': (1.98, 6.2, [(-.8057, .111, .111), (-.2904, .111, .111), (.2448, .111, .111)], None),
    'culverin': (1.98, 5.3, [(-.008, .2254, .2254)], None),
    'bombard': (1.98, 4.9, [], None),
    'field_gun': (1.98, 5.0, [(.2439, .2602, .2602)], None),
    'howitzer': (1.98, 5.6, [(.4209, .342, .3207)], None),
    'battering_ram': (1.98, 5.9, [(-.6943, .1296, .1296), (.1366, .1296, .1296)], None),
    'chariot': (None, None, [(-1.1799, .4561, .46)], None),
    'trade_cart': (None, None, [(-.8199, .5961, .6)], None),
    'trade_truck': (1.9, 5.2, [(.5904, .1444, .1444), (-.5438, .165, .165)], None),
}

HORSES = 'horse-c', 'horse_light', 'horse_war', 'horse_barded'
# who rides which
RIDERS = {**dict.fromkeys(('horse_scout', 'horseman', 'hobelar', 'hussar', 'uhlan'), 'horse_light'),
          **dict.fromkeys(('cuirassier', 'dragoon'), 'horse_war'), 'knight': 'horse_barded'}


def metres(hull):
    """How many metres a unit of this file is when drawn."""
    _, size, length, _ = HULLS[hull]
    return length * DRAWN / max(size[0], size[2])


def stem(hull):
    return hull.replace('_', '-')


def path(hull):
    return f'assets/tolvar/world/models/{HULLS[hull][0]}/{stem(hull)}.glb'
