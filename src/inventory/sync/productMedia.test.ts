import { expect, test } from "vitest";
import type { InventoryMediaRef, InventoryProduct } from "../../goods/model/productRecord";
import {
  hasEditedPhotos,
  joinProductPhotos,
  keepRemoteListMedia,
  mergeProductEditWithMedia,
  mergeUploadedProductMedia,
  stripInventoryMediaFields,
} from "./productMedia";

const inCloud: InventoryProduct = {
  id: "shirt",
  name: "Camisa",
  images: ["cloud/front"],
  inventoryMediaStorage: { updatedAt: "2026-05-04T15:00:00Z" },
  variants: [{ id: "s", name: "S", stock: 2, images: ["cloud/s"] }],
};
const uploaded: InventoryProduct = {
  ...inCloud,
  images: ["new/front"],
  inventoryMediaStorage: { updatedAt: "2026-05-06T00:00:00Z" },
  variants: [{ id: "s", name: "S", stock: 9, images: ["new/s"] }],
  addons: [{ name: "Bolsa", image: "new/bag" }],
};

test("an edit brings back no photos that it was made with", () => {
  const patch = { name: "Camisa azul", images: ["old"], variants: [{ id: "s", name: "Pequeña", images: ["old"] }] };
  expect({ ...stripInventoryMediaFields(patch), ...keepRemoteListMedia(patch, inCloud) }).toEqual({
    name: "Camisa azul",
    variants: [{ id: "s", name: "Pequeña", images: ["cloud/s"] }],
  });
});

test("the photos that were chosen last stay, whenever they arrive", () => {
  expect(mergeUploadedProductMedia(inCloud, uploaded, "2026-05-04T14:00:00Z")).toEqual({});
  const chosenAt = "2026-05-05T00:00:00Z";
  expect(mergeUploadedProductMedia(inCloud, uploaded, chosenAt)).toEqual({
    images: ["new/front"],
    inventoryMediaStorage: { updatedAt: chosenAt },
    variants: [{ id: "s", name: "S", stock: 2, images: ["new/s"] }],
  });
  expect(mergeProductEditWithMedia(inCloud, { price: 100 }, uploaded, chosenAt)).toEqual({
    price: 100,
    images: ["new/front"],
    inventoryMediaStorage: { updatedAt: chosenAt },
  });
});

test("photos that two people add to the same product all stay, whoever's arrive first", () => {
  const file = (url: string, index = 0) => ({ url, path: `files/${url}`, index }) as InventoryMediaRef;
  const choose = (updatedAt: string, ...photos: string[]): InventoryProduct => ({
    ...inCloud,
    images: photos,
    inventoryMediaStorage: { updatedAt, refs: photos.map(file) },
  });
  const [monday, tuesday] = ["2026-05-04T15:00:00Z", "2026-05-05T15:00:00Z"];
  const opened = choose(monday, "front", "old");
  const [mine, theirs] = [choose(tuesday, "mine", "front"), choose(monday, "front", "old", "theirs")];
  const joined = { image: "mine", images: ["mine", "front", "theirs"] };
  const refs = [file("mine"), file("front", 1), file("theirs", 2)];
  const expected = { ...joined, inventoryMediaStorage: { updatedAt: tuesday, refs } };
  const join = (current: InventoryProduct, uploaded: InventoryProduct, chosenAt = tuesday) =>
    joinProductPhotos({}, { current, opened, uploaded, chosenAt });
  expect(join(theirs, mine)).toMatchObject(expected);
  expect(join(mine, theirs, monday)).toMatchObject(expected);
  expect(join(opened, mine)).toEqual({});
  expect(join(choose(monday, "theirs"), mine)).toEqual({});
  expect(join(theirs, { ...opened, name: "Camisa azul" })).toEqual({});
});

test.each([
  { what: "a price", edited: { price: 100 }, isEdited: false },
  { what: "the main photo", edited: { images: [] }, isEdited: true },
  { what: "a variant's photo", edited: { variants: [{ id: "s", name: "S", image: "data:" }] }, isEdited: true },
  { what: "a removed variant", edited: { variants: [] }, isEdited: false },
])("other photos after an edit of $what: $isEdited", ({ edited, isEdited }) => {
  expect(hasEditedPhotos(inCloud, edited)).toBe(isEdited);
});
