import { expect, test } from "vitest";
import { getStoreThumbnailUrl } from "../../core/rules/storeLogo";
import { collectProductImageUrls, getProductPreviewImageUrls, getProductThumbnailUrl } from "./productImages";

const at = (name: string) => `https://fotos.test/${name}.jpg`;

test("a variant's photos stand before its product's, each with its small copy", () => {
  const product = { images: [at("a"), "javascript:alert(1)", at("b")], thumbnails: [at("a-small")] };
  const variant = { image: at("b"), thumbUrl: at("b-small") };
  expect(collectProductImageUrls(product, variant)).toEqual([at("b"), at("a")]);
  expect(getProductPreviewImageUrls(product, variant)).toEqual([at("b-small"), at("a-small")]);
  const refs = [
    { index: 1, downloadUrl: at("d") },
    { index: 0, url: at("c") },
    { index: 0, scope: "addon", url: at("e") },
  ];
  expect(collectProductImageUrls({ inventoryMediaStorage: { refs } })).toEqual([at("c"), at("d")]);
});

test("a shared link shows the product's photo, else the store's logo, else Quorvi's icon", () => {
  expect(getProductThumbnailUrl({ image: "data:image/png;base64,AAAA", thumbnail: at("a") }, at("logo"))).toBe(
    `${at("a")}?quorviPreview=product-image-direct-v3`,
  );
  expect(getProductThumbnailUrl({}, at("logo"))).toBe(at("logo"));
  expect(getProductThumbnailUrl({}, "javascript:alert(1)")).toBe(getStoreThumbnailUrl({}));
});
