/*
 * Builds SVG cover pictures from shelves that are described as data. The package drawings in the
 * scene table are made once, when the module loads, and each scene adds a wall colour, a board
 * colour and its rows of goods. Drawing a scene shares the picture's height evenly among its
 * shelves, then paints the wall, a light, and for each shelf a board, a shadow and the goods on
 * it.
 */
import { fill } from "./drawing";
import { goods } from "./goods";
import { drawPackage } from "./packages";

/** A wide picture of what a shop sells, for the cover of a designed online store. */
interface Scene {
  wall: string;
  /** The colour of the boards on which the goods stand. */
  board: string;
  /** The goods on each shelf, from the top shelf to the lowest. */
  shelves: string[][];
}

const [WIDTH, HEIGHT] = [320, 200];
const BOARD_HEIGHT = 6;

/**
 * `satisfies` checks the entries and still keeps their keys as literal types, from which
 * `SceneName` is derived.
 */
const scenes = {
  esquina: {
    wall: "#f6ead6",
    board: "#b9804a",
    shelves: [
      [
        drawPackage("bag", "#c8473c", "grain"),
        drawPackage("bottle", "#edb82f", "flower"),
        drawPackage("box", "#e8b93f", "grain"),
        drawPackage("jar", "#b9713a", "milk"),
        drawPackage("bag", "#5a4032", "bean"),
        drawPackage("carton", "#3f7fb5", "milk"),
      ],
      [goods.loaf, goods.tomato, goods.avocado, goods.eggs, goods.plantain, goods.apple],
    ],
  },
  mercado: {
    wall: "#dcefe0",
    board: "#8a6a3f",
    shelves: [
      [goods.apple, goods.lemons, goods.tomato, goods.onion, goods.carrot, goods.potato],
      [goods.avocado, goods.plantain, goods.apple, goods.tomato, goods.lemons, goods.carrot],
    ],
  },
  panaderia: {
    wall: "#fbeee6",
    board: "#d9b48a",
    shelves: [[goods.bun, goods.cake, goods.loaf, goods.sliced]],
  },
  cafe: {
    wall: "#3a2a22",
    board: "#6b4a34",
    shelves: [[drawPackage("bag", "#8a5a33", "bean"), goods.latte, goods.cup, drawPackage("box", "#c4893b", "cocoa")]],
  },
  hogar: {
    wall: "#e3e9ee",
    board: "#5d6b78",
    shelves: [
      [goods.bulb, goods.batteries, goods.gloves, goods.matches, goods.notebook, goods.bulb],
      [
        drawPackage("bag", "#3f7fb5", "bubbles"),
        goods.rolls,
        drawPackage("tub", "#7fae3f", "lemon"),
        goods.sponge,
        drawPackage("bottle", "#6bb2d9", "water"),
        goods.batteries,
      ],
    ],
  },
  drogueria: {
    wall: "#e8f3f7",
    board: "#ffffff",
    shelves: [
      [
        drawPackage("tube", "#4fa3b5", "tooth"),
        drawPackage("bottle", "#5f9e8f", "leaf"),
        drawPackage("box", "#d64535", "leaf"),
        drawPackage("jar", "#7a5aa6", "flower"),
        drawPackage("tube", "#3f7fb5", "water"),
      ],
      [
        drawPackage("box", "#3f7fb5", "leaf"),
        drawPackage("bottle", "#f08c2e", "orange"),
        drawPackage("tub", "#5f9e8f", "leaf"),
        drawPackage("box", "#e0a035", "flower"),
        drawPackage("bottle", "#d9587c", "berry"),
      ],
    ],
  },
  belleza: {
    wall: "#f3dfe4",
    board: "#e9c3ae",
    shelves: [
      [
        drawPackage("jar", "#d98ba6", "flower"),
        drawPackage("bottle", "#c9787f", "flower"),
        drawPackage("tube", "#e6b7a0", "leaf"),
        drawPackage("jar", "#a98fb8", "leaf"),
      ],
    ],
  },
} satisfies Record<string, Scene>;

export type SceneName = keyof typeof scenes;
export const sceneNames = Object.keys(scenes) as SceneName[];

export function drawScene(name: SceneName): string {
  const { wall, board, shelves }: Scene = scenes[name];
  const room = HEIGHT / shelves.length;
  const rows = shelves.map((drawings, row) => {
    // With two shelves, `room` is 100 and the boards begin at 84 and 184. A single shelf has
    // `room` 200 and begins at 162, which leaves a deeper counter below it.
    const floor = room * (row + 1) - (shelves.length === 1 ? 38 : 16);
    // The lowest board reaches down to the picture's edge, so no wall shows under it: 200 - 184 =
    // 16 high, or 38 for a single shelf.
    const depth = row === shelves.length - 1 ? HEIGHT - floor : BOARD_HEIGHT;
    const shadow = `<path opacity=".12" d="M0 ${floor + depth}h${WIDTH}v4H0z"/>`;
    return fill(board, `M0 ${floor}h${WIDTH}v${depth}H0z`) + shadow + placeOnBoard(drawings, floor, room);
  });
  const wallPath = `M0 0h${WIDTH}v${HEIGHT}H0z`;
  const light = `<radialGradient id="l" cx=".3" cy=".1" r="1"><stop stop-color="#fff" stop-opacity=".45"/><stop offset=".8" stop-color="#fff" stop-opacity="0"/></radialGradient>`;
  // SVG paints in document order, so the wall comes first, the light lies over it, and the goods
  // come last and stay unlit.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WIDTH} ${HEIGHT}">${light}${fill(wall, wallPath)}${fill("url(#l)", wallPath)}${rows.join("")}</svg>`;
}

/** Places drawings side by side on a board. Each drawing is 96 wide, and the things in it stand at height 82. */
function placeOnBoard(drawings: readonly string[], floor: number, room: number): string {
  // The smaller limit wins, so that goods fit both the shelf's height and its width. Six drawings
  // on one of two shelves get min(76 / 72, 320 / 408), about 0.78. The width counts 68 units for a
  // drawing and not 96, so the outer margins of neighbours may overlap.
  const scale = Math.min((room - 24) / 72, WIDTH / (drawings.length * 68));
  const step = WIDTH / drawings.length;
  return drawings
    .map((drawing, place) => {
      // Half of the drawing's 96 units is taken off, which centres it in its step.
      const left = step * (place + 0.5) - 48 * scale;
      const shadow = '<ellipse cx="48" cy="83" rx="30" ry="4" opacity=".14"/>';
      // Height 82 of the drawing lands at `floor + 2`, whatever the scale, so goods stand slightly
      // below the board's upper edge.
      return `<g transform="translate(${left} ${floor + 2 - 82 * scale})scale(${scale})">${shadow}${drawing}</g>`;
    })
    .join("");
}
