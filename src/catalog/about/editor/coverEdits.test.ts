/*
 * Checks the rules of the cover's edits: the limit of photos, the main photo following the first
 * one, moves at the ends, and the range of heights.
 */
import { expect, test } from "vitest";
import type { AboutImageBlock } from "../aboutBlocks";
import { addImageBlock, addTextBlock, changePhotos, moveBlock, stepHeight } from "./coverEdits";

const photos = (count: number) => Array.from({ length: count }, (_, index) => `foto-${index + 1}`);
const block: AboutImageBlock = {
  id: "fotos",
  type: "image",
  src: "foto-1",
  images: photos(6),
  frame: "square",
  alt: "",
};

test("a block has at most eight photos, and goes with its last one", () => {
  expect(addImageBlock([], "nuevo", "a")).toMatchObject([{ id: "nuevo", src: "a", images: ["a"], height: 320 }]);
  // Six photos and three more make nine, so "c" is cut off.
  const filled = changePhotos([block], "fotos", (present) => [...present, "a", "b", "c"]);
  expect(filled).toMatchObject([{ src: "foto-1", images: [...photos(6), "a", "b"] }]);
  expect(changePhotos([block], "fotos", (present) => present.slice(1))).toMatchObject([{ src: "foto-2" }]);
  expect(changePhotos([block], "fotos", () => [])).toEqual([]);
});

test("blocks change places with their neighbours, and stay where there is none", () => {
  const cover = addTextBlock([block]);
  const moved = moveBlock(cover, "fotos", 1);
  expect(moved.map(({ type }) => type)).toEqual(["text", "image"]);
  // `toBe` demands the very same array, not an equal one, so that React sees no new state when a
  // block can't move.
  expect(moveBlock(moved, "fotos", 1)).toBe(moved);
  expect(moveBlock(cover, "fotos", -1)).toBe(cover);
});

// The cases cover a block without its own height, which starts from 320, and both limits: 156 is
// raised to 180, and 734 is lowered to 720.
test.each([
  { height: 0, step: 24, next: 344 },
  { height: 180, step: -24, next: 180 },
  { height: 710, step: 24, next: 720 },
])("from $height a step of $step leads to $next", ({ height, step, next }) => {
  expect(stepHeight({ ...block, height }, step)).toBe(next);
});
