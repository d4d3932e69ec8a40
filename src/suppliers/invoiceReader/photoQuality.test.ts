/*
 * Gives `assessImageQuality` small drawn sheets, and an array too short for its size, and compares
 * the fault it names.
 */
import { expect, test } from "vitest";
import { assessImageQuality } from "./photoQuality";

const SIDE = 64;

/** Draws a grey sheet with rows of letters. */
function drawSheet({ paper = 220, ink = 30, sharp = true }) {
  const data = new Uint8ClampedArray(4 * SIDE * SIDE).fill(255);
  for (let pixel = 0; pixel < SIDE * SIDE; pixel += 1) {
    const isLetter = Math.floor(pixel / SIDE) % 8 < 3 && pixel % 4 < 2;
    // One slow wave crosses the sheet. Between 190 and 150, neighbours differ by about 2 at most,
    // far below an edge, while the contrast of about 14 alone wouldn't count as blurry.
    const blurred = paper + (ink - paper) * (0.5 + 0.5 * Math.sin((pixel % SIDE) / 10));
    data.fill(sharp ? (isLetter ? ink : paper) : blurred, 4 * pixel, 4 * pixel + 3);
  }
  return { data, width: SIDE, height: SIDE };
}

// The sheet under a flash has a contrast of about 2, which would also count as blurry, but
// overexposure is checked first.
test.each([
  { photo: "a well lit invoice", pixels: drawSheet({}), reason: "" },
  { photo: "an invoice in the dark", pixels: drawSheet({ paper: 40, ink: 5 }), reason: "too-dark" },
  { photo: "a sheet under a flash", pixels: drawSheet({ paper: 255, ink: 250 }), reason: "overexposed" },
  { photo: "an empty wall", pixels: drawSheet({ paper: 180, ink: 178 }), reason: "blurry" },
  { photo: "a moved phone", pixels: drawSheet({ paper: 190, ink: 150, sharp: false }), reason: "blurry" },
  { photo: "no photo", pixels: { data: new Uint8ClampedArray(8), width: 2, height: 2 }, reason: "invalid-image" },
])("$photo: '$reason'", ({ pixels, reason }) => {
  const quality = assessImageQuality(pixels);
  expect(quality).toMatchObject({ reason, readable: !reason });
  expect(Boolean(quality.message)).toBe(Boolean(reason));
});
