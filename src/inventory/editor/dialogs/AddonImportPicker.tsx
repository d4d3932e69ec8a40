/*
 * Lets somebody mark add-ons of other products and hands the marked ones to the caller in one go.
 * The parent component owns the set of marks and a fixed list of source products, and the picker
 * inside it shows one source at a time through SourceAddons. Marks are kept by object identity,
 * but duplicates are found by signature. So an equal add-on can't be chosen twice, whether it's
 * already in the form or marked under another product.
 */
import { useState } from "react";
import { formatMoney } from "../../../core/rules/money";
import { nameOrDefault } from "../../../core/rules/text";
import { CUSTOM_ADDON_NAME, getAddonPrice } from "../../../goods/model/productAddons";
import { getAddonSignature, listAddonSourceProducts } from "../../../goods/model/productEditorHelpers";
import { getInventoryThumbnailUrl, listPhotos } from "../../../goods/model/productPhotos";
import type { InventoryProduct, ProductAddon } from "../../../goods/model/productRecord";
import { QuorviCheckbox } from "../../../ui/controls/QuorviToggles";
import { InventoryMediaImage } from "../../media/InventoryMediaImage";
import { type AddonTexts, getAddonTexts } from "./addonTexts";
import { ProductSourcePicker } from "./ProductSourcePicker";

interface AddonImportPickerProps {
  products: readonly InventoryProduct[];
  /** The id of the edited product. Undefined for a new one. */
  currentProductId: string | undefined;
  /**
   * The add-ons now in the form, saved or not. Their equals are shown as already added and can't
   * be marked.
   */
  existingAddons: readonly ProductAddon[];
  restaurantMode: boolean;
  /**
   * Gets the add-on objects of the source products themselves, so the receiver has to copy them
   * before changing anything.
   */
  onImport: (addons: ProductAddon[]) => void;
  onClose: () => void;
}

/** Copies add-ons from other products. */
export function AddonImportPicker(props: AddonImportPickerProps) {
  const { products, currentProductId, existingAddons, restaurantMode, onImport, onClose } = props;
  const texts = getAddonTexts(restaurantMode).copy;
  // Holds the add-on objects and not ids, because old add-ons may have none. This works only while
  // the sources keep the same objects.
  const [marked, setMarked] = useState<ReadonlySet<ProductAddon>>(new Set());
  // The products stay as they were when the dialog opened. Otherwise a marked add-on would disappear when another
  // device changes its product.
  const [sources] = useState(() => listAddonSourceProducts(products, "", { excludeProductId: currentProductId }));
  // Filters the product's own list, so the marks come out in the order of the product and not in
  // the order of the clicks. On submit this runs over all the sources, so a mark counts whichever
  // product is being shown.
  const listMarked = ({ addons = [] }: InventoryProduct) => addons.filter((addon) => marked.has(addon));
  const toggle = (addon: ProductAddon) => {
    // A new set is needed, because React skips the render when it gets the same object again.
    const next = new Set(marked);
    // The delete method returns true if the add-on was in the set, so a marked one is removed here
    // and an unmarked one is added.
    if (!next.delete(addon)) next.add(addon);
    setMarked(next);
  };
  return (
    <ProductSourcePicker
      texts={texts}
      backLayerId="inventory:product-edit:addon-import"
      sources={sources}
      search={listAddonSourceProducts}
      describe={({ addons = [] }) => `${addons.length} ${texts.count}`}
      countMarked={(source) => listMarked(source).length}
      markedCount={marked.size}
      submit={() => onImport(sources.flatMap(listMarked))}
      onClose={onClose}
    >
      {(source) => (
        <SourceAddons source={source} existing={existingAddons} marked={marked} toggle={toggle} texts={texts} />
      )}
    </ProductSourcePicker>
  );
}

interface SourceAddonsProps {
  source: InventoryProduct;
  existing: readonly ProductAddon[];
  marked: ReadonlySet<ProductAddon>;
  toggle: (addon: ProductAddon) => void;
  texts: AddonTexts["copy"];
}

function SourceAddons({ source, existing, marked, toggle, texts }: SourceAddonsProps) {
  // Signatures are compared because a copied add-on is a different object from its source, so
  // identity would never match.
  const existingSignatures = new Set(existing.map(getAddonSignature));
  const markedSignatures = new Set([...marked].map(getAddonSignature));
  return (
    <>
      <div>
        <p className="font-medium">{nameOrDefault(source.name, texts.unnamed)}</p>
        <p className="text-muted text-small">{texts.instruction}</p>
      </div>
      <ul className="rounded-card border border-line">
        {source.addons?.map((addon, place) => {
          const isExisting = existingSignatures.has(getAddonSignature(addon));
          // True for an unmarked add-on whose equal is marked. If products A and B both offer the
          // same add-on and A's is marked, B's is disabled until A's is unmarked. The marked one
          // itself must stay enabled, or nobody could unmark it.
          const isElsewhere = !marked.has(addon) && markedSignatures.has(getAddonSignature(addon));
          const price = addon.type === "custom" ? CUSTOM_ADDON_NAME : formatMoney(getAddonPrice(addon));
          const [photo] = listPhotos(addon);
          // Takes the place of the price in the row. The text for an add-on that the form already
          // has goes before both.
          const chosenElsewhere = isElsewhere ? texts.chosenElsewhere : price;
          return (
            <li
              // biome-ignore lint/suspicious/noArrayIndexKey: old extras have no ids, and the list doesn't change here
              key={place}
              className="flex items-center justify-between gap-3 border-line border-t px-3 py-1 first:border-t-0"
            >
              <QuorviCheckbox
                label={addon.name}
                description={isExisting ? "Ya está añadido" : chosenElsewhere}
                checked={marked.has(addon)}
                disabled={isExisting || isElsewhere}
                onChange={() => toggle(addon)}
                className="flex-1"
              />
              {photo && (
                <InventoryMediaImage
                  product={source}
                  src={getInventoryThumbnailUrl(source, photo)}
                  className="size-11"
                />
              )}
            </li>
          );
        })}
      </ul>
    </>
  );
}
