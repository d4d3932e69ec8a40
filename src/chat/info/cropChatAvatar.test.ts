/*
 * Checks where a photo is drawn in relation to a square of 512 pixels, given its size, scale and
 * offsets.
 */
import { expect, test } from "vitest";
import { placePhoto } from "./cropChatAvatar";

const centred = { scale: 1, offsetX: 0, offsetY: 0 };

// In the fourth case the factor is 512 / 512 × 2.5, so the photo becomes 1280 pixels wide and
// starts at (512 − 1280) / 2 = −384.
test.each([
  { shown: "a square photo whole", photo: [800, 800], crop: centred, place: [0, 0, 512, 512] },
  { shown: "the middle of a wide one", photo: [2048, 1024], crop: centred, place: [-256, 0, 1024, 512] },
  { shown: "the middle of a tall one", photo: [256, 1024], crop: centred, place: [0, -768, 512, 2048] },
  {
    shown: "two fifths of its side",
    photo: [512, 512],
    crop: { ...centred, scale: 2.5 },
    place: [-384, -384, 1280, 1280],
  },
  {
    shown: "the part it was moved to",
    photo: [1024, 512],
    crop: { scale: 1, offsetX: 160, offsetY: -20 },
    place: [-96, -20, 1024, 512],
  },
] as const)("a group's photo shows $shown", ({ photo: [width, height], crop, place: [left, top, ...size] }) => {
  const place = { left, top, width: size[0], height: size[1] };
  expect(placePhoto({ width, height }, crop)).toEqual(place);
});
