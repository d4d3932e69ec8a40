/*
 * Checks that one picture is recognised across its sizes, counted once per product and then
 * removed wherever it stands.
 */
import { expect, test } from "vitest";
import { findRepeatedImages, removeImagesByKey } from "./importImages";
import type { CatalogImportReviewItem } from "./importResult";

/**
 * The lists are filled in because the code goes through variants and add-ons without asking
 * whether they exist.
 */
const found = (importId: string, fields: Partial<CatalogImportReviewItem>) =>
  ({ importId, images: [], variants: [], addons: [], ...fields }) as unknown as CatalogImportReviewItem;

const banner = "https://fotos.co/banner.png";

test("a picture that stands with three products in any size is repeated, and goes from all of them", () => {
  const items = [
    found("a", { images: [`${banner}?w=200`, "https://fotos.co/a.png"], image: banner }),
    found("b", { variants: [{ name: "M", image: `${banner}?w=800` }], image: "https://fotos.co/two.png" }),
    found("c", {
      image: `${banner}#top`,
      images: ["https://fotos.co/two.png"],
      addons: [{ name: "Moño", image: banner }],
    }),
  ];
  const repeated = findRepeatedImages(items);
  expect(repeated).toEqual([{ key: banner, image: `${banner}?w=200`, productIds: ["a", "b", "c"], count: 3 }]);
  // A minimum of 1 is raised to 2, so a.png, which one product has, stays out.
  expect(findRepeatedImages(items, 1).map(({ count }) => count)).toEqual([3, 2]);

  expect(removeImagesByKey(items, [""])).toBe(items);
  // The add-on's banner was not counted, yet it goes too, and `image` becomes the first picture
  // left, or empty.
  expect(removeImagesByKey(items, [banner])).toMatchObject([
    { images: ["https://fotos.co/a.png"], image: "https://fotos.co/a.png" },
    { variants: [{ images: [], image: "" }], image: "https://fotos.co/two.png" },
    { images: ["https://fotos.co/two.png"], addons: [{ images: [], image: "" }] },
  ]);
});
