import { slugifyMediaSegment } from "../../core/backend/storeMedia";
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
/** The scope under which the photos of each list are stored. */
const PART_SCOPES = { variants: "variant", addons: "addon", componentItems: "component" } as const;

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

/** A product's photos as two people have chosen them at the same time. */
interface PhotoChoices {
  current: InventoryProduct;
  /** As it was before both. */
  opened: InventoryProduct;
  uploaded: InventoryProduct;
  /** When the uploaded photos were chosen. */
  chosenAt: string;
}

/** Joins the product's own photos, and those of each part of an edit, where two people have chosen some at once. */
export function joinProductPhotos(
  edit: ProductPatch,
  { current, opened, uploaded, chosenAt }: PhotoChoices,
): ProductPatch {
  const isOlder = Date.parse(current.inventoryMediaStorage?.updatedAt ?? "") > Date.parse(chosenAt);
  const [later, earlier] = isOlder ? [current, uploaded] : [uploaded, current];
  const laterFiles = later.inventoryMediaStorage?.refs ?? [];
  const files = [...laterFiles, ...(earlier.inventoryMediaStorage?.refs ?? [])];
  let refs = laterFiles;

  function join(owner: string, limit: number, find: (product: InventoryProduct) => PhotographedPart | undefined) {
    const images = joinPhotos(find(opened), find(later), find(earlier))?.slice(0, limit);
    if (!images) return undefined;
    const joined = images.flatMap((photo, index) => {
      const file = files.find((ref) => getFileOwner(ref) === owner && getPhotoUrl(ref) === photo);
      return file ? { ...file, index } : [];
    });
    const others = refs.filter((ref) => getFileOwner(ref) !== owner);
    // Orders show a product by its first file, which is one of its own.
    refs = owner === "product" ? [...joined, ...others] : [...others, ...joined];
    return { image: images[0] ?? "", images, imageStoragePaths: joined.map(({ path }) => path) };
  }

  const own = join("product", PHOTO_LIMITS.product, (product) => product);
  const parts = changeParts(edit, (part, list) => {
    const scope = PART_SCOPES[list];
    const key = getPartKey(part);
    const owner = `${scope}/${slugifyMediaSegment(key, scope)}`;
    return { ...part, ...join(owner, PHOTO_LIMITS[scope], (product) => indexParts(product[list]).get(key)) };
  });
  if (refs === laterFiles) return {};
  return {
    ...own,
    ...parts,
    inventoryMediaStorage: { ...later.inventoryMediaStorage, ...(!isOlder && { updatedAt: chosenAt }), refs },
  };
}

/**
 * Adds to the photos of the later choice the ones that the earlier had added. If the earlier choice replaced photos, the
 * later one holds, and nothing is joined. If it chose others elsewhere and left these alone, the earlier one holds.
 */
function joinPhotos(
  opened?: PhotographedPart,
  later?: PhotographedPart,
  earlier?: PhotographedPart,
): string[] | undefined {
  if (!opened || !later || !earlier) return undefined;
  const [before, chosen, added] = [opened, later, earlier].map(listPhotos) as [string[], string[], string[]];
  // Photos from an earlier edit that were still on their way here can't be told from those of others.
  const isUnknown = before.some(isStoreMediaDataUrl);
  if (isUnknown || hasSameContent(added, before)) return undefined;
  if (hasSameContent(chosen, before)) return added;
  if (!before.every((photo) => added.includes(photo))) return undefined;
  return layChanges({ images: chosen }, { images: before }, { images: added }).images;
}

/** Whose photo the file is. */
const getFileOwner = ({ scope = "product", ownerId }: InventoryMediaRef) =>
  scope === "product" ? scope : `${scope}/${ownerId}`;

function indexParts(parts: readonly PhotographedPart[] | undefined): Map<string, PhotographedPart> {
  return new Map(parts?.map((part) => [getPartKey(part), part]));
}

/** Merges each part of a product's lists with its counterpart in another copy. */
function mergePartLists(
  product: ProductPatch,
  other: ProductPatch,
  merge: (part: PhotographedPart, counterpart?: PhotographedPart) => object,
): ProductPatch {
  const counterparts = new Map(PART_LISTS.map((list) => [list, indexParts(other[list])]));
  return changeParts(product, (part, list) => merge(part, counterparts.get(list)?.get(getPartKey(part))));
}

function changeParts(
  product: ProductPatch,
  change: (part: PhotographedPart, list: (typeof PART_LISTS)[number]) => object,
): ProductPatch {
  const lists = PART_LISTS.filter((list) => product[list]);
  return Object.fromEntries(lists.map((list) => [list, product[list]?.map((part) => change(part, list))]));
}

export function omitMedia<Holder extends object>(holder: Holder): Holder {
  return Object.fromEntries(Object.entries(holder).filter(([name]) => !MEDIA_FIELDS.includes(name))) as Holder;
}

function pickMedia(holder: object = {}): object {
  return Object.fromEntries(Object.entries(holder).filter(([name]) => MEDIA_FIELDS.includes(name)));
}
