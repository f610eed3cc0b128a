#include "ui/texts/title_strings.h"

#include <iterator>

static constexpr const char *TEXT[][2] = {
    {"title", "Velkorin"},
    {"tagline", "From the Stone Age to the Future"},
    {"continue", "Continue"},
    {"new_game", "New game"},
    {"load_game", "Load game"},
    {"load_auto", "Autosave"},
    {"load_slot", "Slot %s"},
    {"load_empty", "Empty"},
    {"benchmark", "Run the performance test"},
    {"benchmark_note",
     "About a minute: a fixed four-player match plays itself to the fifth minute, then the camera flies a fixed path while "
     "every frame is measured. The numbers can be copied at the end. Your saves are not touched."},
    {"how_to_play", "How to play"},
    {"settings", "Settings"},
    {"credits", "Credits"},
    {"quit", "Quit"},
    {"back_to_hub", "Back to adventures"},
    {"back", "Back"},
    {"build", "Build %s"},
    {"loading_title", "Preparing your realm"},
    {"loading_setup", "Unrolling the map table"},
    {"loading_match", "Raising the land"},
    {"loading_saved", "Restoring your realm"},
};

struct Tip {
    const char *text, *with_fingers = nullptr;  // where the first one needs keys or a mouse
};

static constexpr Tip TIPS[] = {
    {"Citizens carry what they gather to the nearest town centre or settlement, food also to a granary. Build one close to "
     "the work and they walk less."},
    {"Every house makes room for more people. When the number beside the citizen stops growing, build the next one."},
    {"Each age opens new units, buildings and research. Advance at the town centre as soon as the buildings it asks for "
     "stand; a rival who is an age ahead is hard to stop."},
    {"Home brings you back to your town centre, Space to the place of the last alert.",
     "Tap the small map in the corner to look at another place at once."},
    {"The full stop finds the next idle citizen, the comma the next idle soldier; with Ctrl they find all of them. Nobody "
     "should stand about for long.",
     "Tap the citizen at the top of the screen to find the next idle one; with + lit, all of them. Nobody should stand about "
     "for long."},
    {"Ctrl and a digit keep what you have chosen as a group; the digit alone calls it back.",
     "Hold a number at the edge of the screen to keep what you have chosen as a group; tap it to call the group back."},
    {"Walls and towers win time, not wars. Against rams and cannon you need soldiers in front of them."},
    {"A unit's card says what it is strong and weak against. The right kind of soldier beats twice as many of the wrong one."},
    {"Docks build fishing boats, warships and transports. Right-click a transport to send soldiers aboard.",
     "Docks build fishing boats, warships and transports. Choose soldiers, then tap a transport to send them aboard."},
    {"Hold Shift to give several orders in turn: build here, then there, then go and cut wood.",
     "Tap + at the edge of the screen to give several orders in turn: build here, then there, then go and cut wood."},
};

static constexpr TitleStrings::Section HOW_TO_PLAY[] = {
    {"The goal",
     "Lead your people through the ages and outlast every rival. A side is out when it has lost its last town and the last "
     "building that trains units; docks and naval yards don't count. If a match is lost beyond hope, resign from its menu."},
    {"The camera",
     "Push the pointer against the edge of the screen, use the arrow keys, or drag with the middle mouse button to look "
     "around. The wheel zooms. Home brings you back to your town centre.",
     "Tap the small map in the corner to look at another place at once, and the citizen at the top to find whoever has nothing "
     "to do."},
    {"Choosing and ordering",
     "Click a unit or building to choose it, or drag a box around many. A right click gives the order that fits what lies "
     "under the pointer: walk there, gather this, attack these, repair that. The card at the bottom shows who is chosen, what "
     "they do and what else they can.",
     "A tap gives those who are chosen the order that fits what lies under the finger: walk there, gather this, attack these, "
     "repair that. The card at the bottom shows who is chosen, what they do and what else they can."},
    {"Your economy",
     "Citizens gather food, wood, stone, gold and iron and carry them to a town centre or settlement; food may also go to "
     "a granary, with up to eight fields around it. Houses make room for more people. Train citizens all the time: a town "
     "that grows pays for everything else."},
    {"The ages",
     "Choose your town centre and advance when you have the resources and the buildings that the next age asks for. New "
     "ages bring better soldiers, new buildings and research, and in the end engines, aircraft and machines."},
    {"War",
     "Barracks train foot soldiers, archery ranges shooters, stables riders and siege workshops engines; docks build your "
     "ships. Spears stop riders, riders ride down archers, archers wear down those who come on foot, and engines break "
     "walls. Towers and walls hold an enemy until your army is there."},
    {"Keys",
     "F10 opens the menu and Pause stops the time. Q, E, R, T, Y and Z, X, C, V, B press the buttons of the command grid, "
     "F attacks on the way, H stops, Space goes to the last alert. All keys follow below; in a match, the Controls card of "
     "the pause menu shows them too.",
     ""},
};
static constexpr TitleStrings::Section TOUCH = {
    "On a touch screen",
    "Drag the map with one finger and pinch with two to zoom. Tap to choose or to order; a double tap chooses every unit of "
    "that kind on the screen. Hold a button to read what it does. On the map, hold, then drag, to choose many. Hold without"
    " dragging to choose what lies there instead of giving it as an order, or nothing at all on bare ground; that also puts"
    " away a building that you were about to place. Walls take two taps, one for each end. At the edge of the screen, + "
    "adds to what is chosen and gives orders in turn, the sword chooses all soldiers, and the numbers keep groups: hold one"
    " to save who is chosen, tap it to call them."};

static constexpr TitleStrings::Section CREDITS[] = {
    {"Art and sound",
     "Every model, painting and icon is made by programs that ship with the game's sources, and so are the sound effects, "
     "some of them on top of free recordings from the MuseScore General SoundFont. The voices are spoken by Flite and "
     "Festival, with the free voices of their universities, and then made into people."},
    {"Music",
     "Written and played by program as well: each age has its own instruments, themes and moods, performed with the "
     "MuseScore General SoundFont."},
    {"Type",
     "Headings are set in Cinzel, everything else in Source Sans 3. Both come under the SIL Open Font License, which ships "
     "beside them."},
    {"Engine",
     "The game runs on an engine of its own. It stands on free libraries: SDL, FreeType, libwebp, OpenAL, mpg123, Zstandard, "
     "libwebsockets, stb and JSON for Modern C++. Their licences follow."},
};

static constexpr TitleStrings::Section LICENCES[] = {
    {"SDL",
     "Copyright © 1997–2023 Sam Lantinga and others. zlib licence:\n"
     "This software is provided 'as-is', without any express or implied warranty. In no event will the authors be held liable "
     "for any damages arising from the use of this software.\n"
     "Permission is granted to anyone to use this software for any purpose, including commercial applications, and to alter "
     "it and redistribute it freely, subject to the following restrictions:\n"
     "1. The origin of this software must not be misrepresented; you must not claim that you wrote the original software. If "
     "you use this software in a product, an acknowledgment in the product documentation would be appreciated but is not "
     "required.\n"
     "2. Altered source versions must be plainly marked as such, and must not be misrepresented as being the original "
     "software.\n"
     "3. This notice may not be removed or altered from any source distribution."},
    {"FreeType",
     "Portions of this software are copyright © 1996–2022 The FreeType Project (www.freetype.org). All rights reserved. Used "
     "under the FreeType Project Licence."},
    {"libwebp, Zstandard",
     "libwebp: Copyright © 2010 Google Inc. All rights reserved.\n"
     "Zstandard: Copyright © Meta Platforms, Inc. and affiliates. All rights reserved.\n"
     "BSD 3-clause licence:\n"
     "Redistribution and use in source and binary forms, with or without modification, are permitted provided that the "
     "following conditions are met:\n"
     "1. Redistributions of source code must retain the above copyright notice, this list of conditions and the following "
     "disclaimer.\n"
     "2. Redistributions in binary form must reproduce the above copyright notice, this list of conditions and the following "
     "disclaimer in the documentation and/or other materials provided with the distribution.\n"
     "3. Neither the names of the copyright holders nor the names of their contributors may be used to endorse or promote "
     "products derived from this software without specific prior written permission.\n"
     "THIS SOFTWARE IS PROVIDED BY THE COPYRIGHT HOLDERS AND CONTRIBUTORS \"AS IS\" AND ANY EXPRESS OR IMPLIED WARRANTIES, "
     "INCLUDING, BUT NOT LIMITED TO, THE IMPLIED WARRANTIES OF MERCHANTABILITY AND FITNESS FOR A PARTICULAR PURPOSE ARE "
     "DISCLAIMED. IN NO EVENT SHALL THE COPYRIGHT HOLDERS OR CONTRIBUTORS BE LIABLE FOR ANY DIRECT, INDIRECT, INCIDENTAL, "
     "SPECIAL, EXEMPLARY, OR CONSEQUENTIAL DAMAGES (INCLUDING, BUT NOT LIMITED TO, PROCUREMENT OF SUBSTITUTE GOODS OR "
     "SERVICES; LOSS OF USE, DATA, OR PROFITS; OR BUSINESS INTERRUPTION) HOWEVER CAUSED AND ON ANY THEORY OF LIABILITY, "
     "WHETHER IN CONTRACT, STRICT LIABILITY, OR TORT (INCLUDING NEGLIGENCE OR OTHERWISE) ARISING IN ANY WAY OUT OF THE USE OF "
     "THIS SOFTWARE, EVEN IF ADVISED OF THE POSSIBILITY OF SUCH DAMAGE."},
    {"stb, JSON for Modern C++, libwebsockets",
     "stb: Copyright © 2017 Sean Barrett\n"
     "JSON for Modern C++: Copyright © 2013–2022 Niels Lohmann\n"
     "libwebsockets: Copyright © 2010–2019 Andy Green\n"
     "MIT licence:\n"
     "Permission is hereby granted, free of charge, to any person obtaining a copy of this software and associated "
     "documentation files (the \"Software\"), to deal in the Software without restriction, including without limitation the "
     "rights to use, copy, modify, merge, publish, distribute, sublicense, and/or sell copies of the Software, and to permit "
     "persons to whom the Software is furnished to do so, subject to the following conditions:\n"
     "The above copyright notice and this permission notice shall be included in all copies or substantial portions of the "
     "Software.\n"
     "THE SOFTWARE IS PROVIDED \"AS IS\", WITHOUT WARRANTY OF ANY KIND, EXPRESS OR IMPLIED, INCLUDING BUT NOT LIMITED TO THE "
     "WARRANTIES OF MERCHANTABILITY, FITNESS FOR A PARTICULAR PURPOSE AND NONINFRINGEMENT. IN NO EVENT SHALL THE AUTHORS OR "
     "COPYRIGHT HOLDERS BE LIABLE FOR ANY CLAIM, DAMAGES OR OTHER LIABILITY, WHETHER IN AN ACTION OF CONTRACT, TORT OR "
     "OTHERWISE, ARISING FROM, OUT OF OR IN CONNECTION WITH THE SOFTWARE OR THE USE OR OTHER DEALINGS IN THE SOFTWARE."},
    {"OpenAL Soft, mpg123",
     "OpenAL Soft: Copyright © 1999–2015 the OpenAL team, Christopher Fitzgerald, Chris Robinson and others\n"
     "mpg123: Copyright © 1995–2021 the mpg123 project\n"
     "These libraries are free software; you can redistribute them and/or modify them under the terms of the GNU Lesser "
     "General Public License, version 2.1. They are distributed in the hope that they will be useful, but WITHOUT ANY "
     "WARRANTY. The whole licence ships with the game's sounds (LGPL-2.1.txt)."},
};

std::string TitleStrings::text(std::string_view id) {
    for (const auto &row : TEXT)
        if (id == row[0]) return row[1];
    return std::string(id);
}

int32_t TitleStrings::tip_count() { return int32_t(std::size(TIPS)); }

std::string_view TitleStrings::tip(int64_t index, bool fingers) {
    const int64_t count = tip_count();
    const Tip &tip = TIPS[(index % count + count) % count];
    return fingers && tip.with_fingers ? tip.with_fingers : tip.text;
}

std::span<const TitleStrings::Section> TitleStrings::how_to_play() { return HOW_TO_PLAY; }
const TitleStrings::Section &TitleStrings::how_to_play_touch() { return TOUCH; }
std::string_view TitleStrings::credits_intro() { return "Velkorin is made by the Velkorin maintainers."; }
std::span<const TitleStrings::Section> TitleStrings::credits() { return CREDITS; }
std::span<const TitleStrings::Section> TitleStrings::licences() { return LICENCES; }
