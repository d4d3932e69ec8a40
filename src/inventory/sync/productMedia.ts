import { hasSameContent } from "../../core/rules/fingerprint";
import { asArray, firstText } from "../../core/rules/text";
import { listPhotos } from "../../goods/model/productPhotos";
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";

/** Photos go to the cloud on their own, so that no edit brings back the ones that it was made with. */
const MEDIA_FIELDS = ["image", "images", "imageStoragePaths", "inventoryMediaStorage"];
const PART_LISTS = ["variants", "addons", "componentItems"] as const;

interface PhotographedPart {
  id?: string;
  name?: string;
  image?: string;
  images?: readonly string[];
}

const getPartKey = ({ id, name }: PhotographedPart) => firstText(id, name);

/** Whether an edit chose other photos. All others are left to the cloud, where they may be newer than on this device. */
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

/** Without the lists either, whose parts have photos of their own. */
export function stripInventoryMediaFields(patch: ProductPatch): ProductPatch {
  const { variants, addons, componentItems, ...fields } = patch;
  return omitMedia(fields);
}

/** The lists that a patch carries, each part with the photos that it has in the cloud. */
export function keepRemoteListMedia(patch: ProductPatch, current: InventoryProduct): ProductPatch {
  return mergePartLists(patch, current, (part, remote) => ({ ...omitMedia(part), ...pickMedia(remote) }));
}

/** Nothing when newer photos have arrived since these were chosen. */
export function mergeUploadedProductMedia(
  current: ProductPatch,
  uploaded: InventoryProduct,
  chosenAt: string,
): ProductPatch {
  const { inventoryMediaStorage } = uploaded;
  if (Date.parse(current.inventoryMediaStorage?.updatedAt ?? "") > Date.parse(chosenAt)) return {};
  return {
    ...pickMedia(uploaded),
    // The time of the choice: photos that waited for a network would else seem newer than those chosen after them.
    ...(inventoryMediaStorage && { inventoryMediaStorage: { ...inventoryMediaStorage, updatedAt: chosenAt } }),
    ...mergePartLists(current, uploaded, (part, photographed) => ({ ...part, ...pickMedia(photographed) })),
  };
}

/** Lists that the edit doesn't carry stay out of it, or it would seem to have set their stock. */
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

/** Each part of a product's lists with its counterpart in another copy. */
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
