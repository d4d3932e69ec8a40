/*
 * Tests background removal on tiny grey pictures, and the choice between the whole logo and its
 * cut-out form. The expected values depend on the distance and contrast thresholds in
 * `posterLogo`.
 */
import { expect, test } from "vitest";
import { clearFlatGround, findAverageColor, fitLogoToGround, type PosterLogo } from "./posterLogo";

/** Creates a picture from shades of grey. Null is a transparent pixel. */
function drawPicture(rows: (number | null)[][]) {
  const pixels = rows.flat().flatMap((grey) => (grey === null ? [0, 0, 0, 0] : [grey, grey, grey, 255]));
  return { data: new Uint8ClampedArray(pixels), width: rows[0]?.length ?? 0, height: rows.length };
}

// Grey 245 is about 17 from white, within 24, and vanishes. Grey 231 is about 41.6 away, so it
// keeps (41.6 - 24) / 34 of 255, which is 132. In the last case only 2 of 8 border samples are
// white, below the required 52%.
test.each([
  {
    what: "its ground, also where that has faded, and half of its soft edge",
    rows: [
      [255, 255, 245, 255],
      [255, 0, 231, 255],
      [255, 255, 255, 255],
    ],
    alphas: [0, 0, 0, 0, 0, 255, 132, 0, 0, 0, 0, 0],
  },
  { what: "nothing where a part is transparent already", rows: [[255, 0, null]], alphas: [255, 255, 0] },
  { what: "nothing where it stands on another colour", rows: [[90, 255, 90]], alphas: [255, 255, 255] },
])("a logo saved on white loses $what", ({ rows, alphas }) => {
  const picture = drawPicture(rows);
  clearFlatGround(picture, { red: 255, green: 255, blue: 255 });
  // Every fourth byte is a pixel's alpha.
  expect([...picture.data].filter((_, place) => place % 4 === 3)).toEqual(alphas);
});

test("a white logo that was saved on black keeps its ground on white paper", () => {
  const picture = drawPicture([
    [0, 0, 0, 0, 0],
    [0, 255, 255, 255, 0],
    [0, 0, 0, 0, 0],
  ]);
  clearFlatGround(picture, { red: 0, green: 0, blue: 0 });
  // Strings suffice as drawings, because `fitLogoToGround` returns them without reading them. The
  // remaining pixels average to white, too close to both light grounds.
  const logo = { whole: "whole", cutOut: { drawing: "cut out", color: findAverageColor(picture) } };
  const drawOn = (ground: string) => fitLogoToGround(logo as unknown as PosterLogo, ground);
  expect([drawOn("#ffffff"), drawOn("#fef3c7"), drawOn("#0f766e")]).toEqual(["whole", "whole", "cut out"]);
});
