import { hasSameContent } from "../../core/rules/fingerprint";
import { asArray, firstText } from "../../core/rules/text";
import { listPhotos } from "../../goods/model/productPhotos";
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";

/** The fields of photos. They are sent separately, so that an edit doesn't bring back the photos that it began with. */
const MEDIA_FIELDS = ["image", "images", "imageStoragePaths", "inventoryMediaStorage"];
const PART_LISTS = ["variants", "addons", "componentItems"] as const;

interface PhotographedPart {
  id?: string;
  name?: string;
  image?: string;
  images?: readonly string[];
}

const getPartKey = ({ id, name }: PhotographedPart) => firstText(id, name);

/**
 * Returns whether an edit chose other photos. If it didn't, the cloud's photos stay, which may be newer than those on
 * this device.
 */
export function hasEditedPhotos(opened: InventoryProduct, patch: ProductPatch): boolean {
  const edited = { ...opened, ...patch };
  const isEdited = (part: PhotographedPart, before: PhotographedPart = {}) =>
    !hasSameContent(listPhotos(part), listPhotos(before));
  return (
    isEdited(edited, opened) ||
    PART_LISTS.some((list) => {
      const before = indexParts(opened[list]);
      return asArray<PhotographedPart>(edited[list]).some((part) => isEdited(part, before.get(getPartKey(part))));
    })
  );
}

/** Removes the photos from a patch, and also the lists whose parts have photos of their own. */
export function stripInventoryMediaFields(patch: ProductPatch): ProductPatch {
  const { variants, addons, componentItems, ...fields } = patch;
  return omitMedia(fields);
}

/** Returns the lists of a patch, in which each part has the photos from the cloud. */
export function keepRemoteListMedia(patch: ProductPatch, current: InventoryProduct): ProductPatch {
  return mergePartLists(patch, current, (part, remote) => ({ ...omitMedia(part), ...pickMedia(remote) }));
}

/** Returns nothing to change if newer photos have arrived since these were chosen. */
export function mergeUploadedProductMedia(
  current: ProductPatch,
  uploaded: InventoryProduct,
  chosenAt: string,
): ProductPatch {
  const { inventoryMediaStorage } = uploaded;
  if (Date.parse(current.inventoryMediaStorage?.updatedAt ?? "") > Date.parse(chosenAt)) return {};
  return {
    ...pickMedia(uploaded),
    // This is the time of the choice. Otherwise photos that waited for a network would seem newer than those chosen
    // after them.
    ...(inventoryMediaStorage && { inventoryMediaStorage: { ...inventoryMediaStorage, updatedAt: chosenAt } }),
    ...mergePartLists(current, uploaded, (part, photographed) => ({ ...part, ...pickMedia(photographed) })),
  };
}

/**
 * Adds uploaded photos to an edit. Lists that the edit doesn't contain stay out of it, or it would seem to have set
 * their stock.
 */
export function mergeProductEditWithMedia(
  current: InventoryProduct,
  patch: ProductPatch,
  uploaded: InventoryProduct,
  chosenAt: string,
): ProductPatch {
  const { inventoryMediaStorage } = current;
  return { ...patch, ...mergeUploadedProductMedia({ ...patch, inventoryMediaStorage }, uploaded, chosenAt) };
}

function indexParts(parts: readonly PhotographedPart[] | undefined): Map<string, PhotographedPart> {
  return new Map(parts?.map((part) => [getPartKey(part), part]));
}

/** Merges each part of a product's lists with its counterpart in another copy. */
function mergePartLists(
  product: ProductPatch,
  other: ProductPatch,
  merge: (part: PhotographedPart, counterpart?: PhotographedPart) => object,
): ProductPatch {
  const lists = PART_LISTS.filter((list) => product[list]).map((list) => {
    const counterparts = indexParts(other[list]);
    return [list, product[list]?.map((part) => merge(part, counterparts.get(getPartKey(part))))];
  });
  return Object.fromEntries(lists);
}

export function omitMedia<Holder extends object>(holder: Holder): Holder {
  return Object.fromEntries(Object.entries(holder).filter(([name]) => !MEDIA_FIELDS.includes(name))) as Holder;
}

function pickMedia(holder: object = {}): object {
  return Object.fromEntries(Object.entries(holder).filter(([name]) => MEDIA_FIELDS.includes(name)));
}
