"""Ships of oar and sail."""
from boats import *  # noqa: F403


def trireme(k, L, H, B):
    S = hull(k, Shape(L * .86, 1.05, .92, .80, bow=.35, stern=.75, sharp=3, blunt=3, rake=.03, middle=-.06 * L),
             tint=(1.1, .95, .8), band=('plain', W, 1), n=10)
    k.pole([(L * .34, 0, .30), (L / 2, 0, .34)], .13, .05, 6, 'plain', (1.0, .72, .30))        # the ram
    k.mirror(lambda: k.poly([(L * .335, .15, .85), (L * .30, .22, .85), (L * .30, .22, 1.0), (L * .335, .15, 1.0)], 'plain', (1, 1, .95)))  # its eyes
    k.pole([(S.x(-.96), 0, S.top(-1) - .1), (S.x(-1.02), 0, S.top(-1) + .35), (S.x(-.9), 0, S.top(-1) + .62)], .10, .04, 5, 'plain', GOLD)
    k.mirror(lambda: k.box(S.x(-.72), S.x(.62), .50, .68, .86, .98, 'planks', tint=PALE))       # the outrigger
    for y0, z, low in ((.66, .92, .22), (.52, .66, .20)):
        oars(k, S.x(-.66), S.x(.56), 13 if z > .8 else 12, y0, z, B / 2 if z > .8 else B / 2 - .35, low)
    mast(k, .15, .8, H, .06)
    k.pole([(.15, -1.15, H - .30), (.15, 1.15, H - .30)], .04, n=4)
    k.pole([(.19, -1.05, H - .37), (.19, 1.05, H - .37)], .09, n=5, mat='cloth', tint=CREAM)       # furled
    k.box(-.5, 1.2, -.22, .22, .86, .95, 'planks', tint=PALE)
    k.box(S.x(-.86), S.x(-.7), -.25, .25, 1.05, 1.5, 'cloth', tint=W, own=1)


SHIPS = dict(trireme=trireme)
