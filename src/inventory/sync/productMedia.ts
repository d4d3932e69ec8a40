import { hasSameContent } from "../../core/rules/fingerprint";
import { isStoreMediaDataUrl } from "../../core/rules/inlineImages";
import { asArray, firstText } from "../../core/rules/text";
import { PHOTO_LIMITS } from "../../goods/model/photoLimits";
import { getPhotoUrl, listPhotos } from "../../goods/model/productPhotos";
import type { InventoryMediaRef, InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import { layChanges } from "../../store-settings/layChanges";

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

/**
 * Joins the product's own photos where two people have chosen some at the same time: to those of the later choice come the
 * ones that the earlier had added. If the earlier choice replaced photos, the later one holds, and nothing is joined.
 */
export function joinProductPhotos(
  current: InventoryProduct,
  opened: InventoryProduct,
  uploaded: InventoryProduct,
  chosenAt: string,
): ProductPatch {
  const [before, present, chosen] = [opened, current, uploaded].map(listPhotos) as [string[], string[], string[]];
  // Photos from an earlier edit that were still on their way here can't be told from those of others.
  const isUnknown = before.some(isStoreMediaDataUrl);
  if (isUnknown || hasSameContent(present, before) || hasSameContent(chosen, before)) return {};
  const isOlder = Date.parse(current.inventoryMediaStorage?.updatedAt ?? "") > Date.parse(chosenAt);
  const [later, earlier] = isOlder ? [current, uploaded] : [uploaded, current];
  const known = new Set(listPhotos(earlier));
  if (!before.every((photo) => known.has(photo))) return {};
  const list = (product: InventoryProduct) => ({ images: listPhotos(product) });
  const images = layChanges(list(later), list(opened), list(earlier)).images.slice(0, PHOTO_LIMITS.product);

  const files = [later, earlier].flatMap(({ inventoryMediaStorage }) => inventoryMediaStorage?.refs ?? []);
  const isOwn = ({ scope = "product" }: InventoryMediaRef) => scope === "product";
  const refs = images.flatMap((photo, index) => {
    const file = files.find((ref) => isOwn(ref) && getPhotoUrl(ref) === photo);
    return file ? { ...file, index } : [];
  });
  const others = later.inventoryMediaStorage?.refs?.filter((ref) => !isOwn(ref)) ?? [];
  return {
    image: images[0] ?? "",
    images,
    imageStoragePaths: refs.map(({ path }) => path),
    inventoryMediaStorage: {
      ...later.inventoryMediaStorage,
      ...(!isOlder && { updatedAt: chosenAt }),
      refs: [...refs, ...others],
    },
  };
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
