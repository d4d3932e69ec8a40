/*
 * Shows a product's variants as rows that can be sorted, edited, removed or opened for their
 * photos. The form owns the variants; this dialog only remembers which draft is being edited and
 * whose photos are open. Each action works out new form fields and passes them to the change
 * function, and the rows are then drawn again from the form. The editor hands back a finished
 * draft, which is turned into form fields before the editor is removed.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import { formatMoney } from "../../../core/rules/money";
import { toText } from "../../../core/rules/text";
import { listPhotos } from "../../../goods/model/productPhotos";
import type { InventoryProduct, ProductVariant } from "../../../goods/model/productRecord";
import { readVariantType } from "../../../goods/model/productVariants";
import { getVariantKey } from "../../../goods/model/selectableVariants";
import { normalizeComponentRequirements } from "../../../goods/stock/componentRecipes";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import type { SectionProps } from "../editorState";
import type { FormStore } from "../form/formStore";
import { getPhotoShape } from "../photos/PhotoTile";
import {
  applyVariantDraft,
  buildVariantDraft,
  changeVariants,
  openVariantDraft,
  type VariantDraft,
} from "../variantDraft";
import { type ListedPart, PartList } from "./PartList";
import { PartListDialog } from "./PartListDialog";
import { ProductPhotoStripDialog } from "./ProductPhotoStripDialog";
import { VariantEditor } from "./VariantEditor";
import { getVariantTexts, type VariantTexts } from "./variantTexts";

/**
 * Extends the props of a form section: the current form, and a function that merges changed fields
 * into it.
 */
interface VariantListDialogProps extends SectionProps {
  /** The stored product. Null for a new one. */
  opened: InventoryProduct | null;
  store: FormStore;
  onClose: () => void;
}

/**
 * Lists the variants of a product, such as sizes, colours or portions. Changes go into the form, and are saved with the
 * product.
 */
export function VariantListDialog({ form, change, opened, store, onClose }: VariantListDialogProps) {
  const texts = getVariantTexts(store.restaurantMode);
  const { variants } = form;
  // Null means that the editor is closed. Setting a draft mounts it, and clearing the draft
  // discards whatever was typed in it.
  const [draft, setDraft] = useState<VariantDraft | null>(null);
  const [photographedId, setPhotographedId] = useState("");
  // Looked up again on each render instead of being stored, so the photo dialog works with the
  // variant's current photos. If no variant has the id, the dialog isn't drawn.
  const photographed = variants.find((variant) => getVariantKey(variant) === photographedId);

  const edit = (id: string) => {
    const variant = variants.find((each) => getVariantKey(each) === id);
    // An id that is no longer in the form opens nothing.
    if (variant) setDraft(openVariantDraft(form, variant));
  };
  const apply = (typed: VariantDraft) => {
    // Works on the form of the current render, which contains all changes made before this one.
    // React draws both updates together, so the editor disappears as the row appears.
    change(applyVariantDraft(form, typed));
    setDraft(null);
  };
  return (
    <PartListDialog
      title={texts.list.title}
      backLayerId="inventory:product-edit:variants"
      backLayerLabel={texts.list.backLayer}
      note={texts.list.note}
      onClose={onClose}
    >
      <QuorviSecondaryButton icon={Plus} onClick={() => setDraft(buildVariantDraft(form))}>
        {texts.list.create}
      </QuorviSecondaryButton>
      {variants.length > 0 && (
        <PartList
          listId="inventory-variants-list"
          parts={variants.map((variant) => describeVariant(variant, form.componentStockEnabled, texts.row))}
          texts={texts.row}
          product={opened ?? undefined}
          photoShape={getPhotoShape(store.photoAspectRatio)}
          arrange={(ids) => change({ variants: sortByIds(variants, getVariantKey, ids) })}
          edit={edit}
          showPhotos={setPhotographedId}
          remove={(id) => change(changeVariants(variants.filter((variant) => getVariantKey(variant) !== id)))}
        />
      )}
      <p className="mt-auto text-muted text-small">Los cambios de la lista se confirman con Guardar producto.</p>
      <QuorviPrimaryButton onClick={onClose} className="shrink-0">
        Volver al producto
      </QuorviPrimaryButton>
      {draft && (
        <VariantEditor
          initial={draft}
          form={form}
          opened={opened}
          store={store}
          apply={apply}
          onClose={() => setDraft(null)}
        />
      )}
      {photographed && (
        <ProductPhotoStripDialog
          kind="variant"
          part={photographed}
          product={opened ?? undefined}
          change={(photos) =>
            change({ variants: variants.map((each) => (each === photographed ? { ...each, ...photos } : each)) })
          }
          settings={store}
          onClose={() => setPhotographedId("")}
        />
      )}
    </PartListDialog>
  );
}

/**
 * Returns a new array and leaves the form's own list alone. An item whose id isn't listed gets
 * position -1 and moves to the front: items a, b, c with the ids c, a become b, c, a.
 */
export function sortByIds<Item>(items: readonly Item[], readId: (item: Item) => string, ids: readonly string[]) {
  return items.toSorted((a, b) => ids.indexOf(readId(a)) - ids.indexOf(readId(b)));
}

function describeVariant(variant: ProductVariant, isMadeOfComponents: boolean, texts: VariantTexts["row"]): ListedPart {
  const { name, price, hasDifferentCost, componentRequirements } = variant;
  // The variant's own setting decides, and the product's applies only where the variant has none.
  // An explicit false therefore shows the stock even in a product made of components. A stock
  // without text is shown as 0.
  const stock =
    (variant.componentStockEnabled ?? isMadeOfComponents)
      ? `${normalizeComponentRequirements(componentRequirements).length} ${texts.components}`
      : `${texts.stock} ${toText(variant.stock) || 0}`;
  // A price may remain in a variant whose own price is switched off. It is left out of the row,
  // since it isn't in use.
  const hasPrice = hasDifferentCost && toText(price) !== "";
  // Empty parts of the title are dropped together with the colon: type "Aroma" and name "S" give
  // "Aroma: S", and without a type just "S". The photo is undefined for a variant that has none.
  return {
    id: getVariantKey(variant),
    name,
    title: [readVariantType(variant), name].filter(Boolean).join(": "),
    detail: hasPrice ? `${stock} · ${texts.price} ${formatMoney(price)}` : stock,
    photo: listPhotos(variant)[0],
  };
}
