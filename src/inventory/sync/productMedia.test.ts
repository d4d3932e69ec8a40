/*
 * Checks how photos travel apart from a product's other fields, and which choice holds when
 * several meet. The first tests cover edits that must not carry old photos along, and uploads that
 * arrive late. The next ones join the photos that two people chose from the same opened product,
 * in either order of arrival. The last decides whether an edit touched photos at all.
 */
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
  // The patch carries old photos on the product and on its variant. The product's own are dropped
  // and the variant's are replaced by the cloud's, while both new names stay.
  const patch = { name: "Camisa azul", images: ["old"], variants: [{ id: "s", name: "Pequeña", images: ["old"] }] };
  expect({ ...stripInventoryMediaFields(patch), ...keepRemoteListMedia(patch, inCloud) }).toEqual({
    name: "Camisa azul",
    variants: [{ id: "s", name: "Pequeña", images: ["cloud/s"] }],
  });
});

test("the photos that were chosen last stay, whenever they arrive", () => {
  // This choice was made an hour before the cloud's photos, so nothing changes.
  expect(mergeUploadedProductMedia(inCloud, uploaded, "2026-05-04T14:00:00Z")).toEqual({});
  // The choice lies between the cloud's time and the later time in the uploaded record. The result
  // has to carry the time of the choice.
  const chosenAt = "2026-05-05T00:00:00Z";
  // Just the photos are taken from the uploaded copy: the stock stays 2 and not 9, and its addon
  // is ignored because the current product has none.
  expect(mergeUploadedProductMedia(inCloud, uploaded, chosenAt)).toEqual({
    images: ["new/front"],
    inventoryMediaStorage: { updatedAt: chosenAt },
    variants: [{ id: "s", name: "S", stock: 2, images: ["new/s"] }],
  });
  // The patch sets no variants, so the uploaded variants must not slip into it.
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
  // Mine adds one photo and removes "old", while theirs keeps both opened photos and adds one.
  // Joined, the removal and both additions hold.
  const [mine, theirs] = [choose(tuesday, "mine", "front"), choose(monday, "front", "old", "theirs")];
  const joined = { image: "mine", images: ["mine", "front", "theirs"] };
  const refs = [file("mine"), file("front", 1), file("theirs", 2)];
  const expected = { ...joined, inventoryMediaStorage: { updatedAt: tuesday, refs } };
  const join = (current: InventoryProduct, uploaded: InventoryProduct, chosenAt = tuesday) =>
    joinProductPhotos({}, { current, opened, uploaded, chosenAt });
  expect(join(theirs, mine)).toMatchObject(expected);
  // Now the later choice is already there and the older one arrives. The roles are told apart by
  // time and not by arrival, so the result is the same.
  expect(join(mine, theirs, monday)).toMatchObject(expected);
  // Nobody else changed the photos here, so there is nothing to join.
  expect(join(opened, mine)).toEqual({});
  // The earlier choice replaced the opened photos instead of adding to them, so the later one
  // stands by itself.
  expect(join(choose(monday, "theirs"), mine)).toEqual({});
});

test.each([
  ["variants", "variant"],
  ["addons", "addon"],
  ["componentItems", "component"],
] as const)(
  "photos that two people add at once to a product and to one of its %s all stay, with their files",
  (list, scope) => {
    const front = { url: "front", path: "files/front" } as InventoryMediaRef;
    const [added, small] = ["added", "small"].map((url) => ({ ...front, url, path: `files/${url}` }));
    // The scope and owner tie this file to the part with the id "s". Without them it would count
    // as the product's own.
    const ofPart = { ...small, scope, ownerId: "s" } as InventoryMediaRef;
    const choose = (updatedAt: string, refs: InventoryMediaRef[], images: string[], partImages: string[]) => ({
      id: "p",
      name: "Camisa",
      images,
      [list]: [{ id: "s", name: "S", images: partImages }],
      inventoryMediaStorage: { updatedAt, refs },
    });
    const [monday, tuesday] = ["2026-05-04T15:00:00Z", "2026-05-05T15:00:00Z"];
    const opened = choose(monday, [front], ["front"], []);
    const photographProduct = (at: string) => choose(at, [front, added as InventoryMediaRef], ["front", "added"], []);
    const photographPart = (at: string) => choose(at, [front, ofPart], ["front"], ["small"]);
    // Either person may be the later one, and either may already be in the cloud. All four cases
    // must end alike.
    for (const [current, uploaded, chosenAt] of [
      [photographProduct(monday), photographPart(tuesday), tuesday],
      [photographPart(monday), photographProduct(tuesday), tuesday],
      [photographProduct(tuesday), photographPart(monday), monday],
      [photographPart(tuesday), photographProduct(monday), monday],
    ] as const) {
      // The edit includes the list, since photos of parts are joined just for lists that the edit
      // contains.
      const edit = mergeProductEditWithMedia(current, { [list]: current[list] }, uploaded, chosenAt);
      const joined = { ...current, ...edit, ...joinProductPhotos(edit, { current, opened, uploaded, chosenAt }) };
      expect(joined).toMatchObject({ images: ["front", "added"], [list]: [{ images: ["small"] }] });
      const files = joined.inventoryMediaStorage?.refs?.map(({ path }) => path);
      // The product's own files come before the part's, whoever was later.
      expect(files).toEqual(["files/front", "files/added", "files/small"]);
    }
  },
);

// Parts are compared by walking the edited list, so a variant that is gone doesn't count as a
// change of photos.
test.each([
  { what: "a price", edited: { price: 100 }, isEdited: false },
  { what: "the main photo", edited: { images: [] }, isEdited: true },
  { what: "a variant's photo", edited: { variants: [{ id: "s", name: "S", image: "data:" }] }, isEdited: true },
  { what: "a removed variant", edited: { variants: [] }, isEdited: false },
])("other photos after an edit of $what: $isEdited", ({ edited, isEdited }) => {
  expect(hasEditedPhotos(inCloud, edited)).toBe(isEdited);
});
