/*
 * Edits one add-on in a dialog that keeps its own draft. Each field sends its change through one
 * merging function, and the caller gets the draft only when the dialog is submitted. Closing it
 * any other way drops what was typed. The type decides which fields matter: a custom add-on has
 * its name locked and shows neither cost, price nor profit.
 */
import { useState } from "react";
import { formatMoney } from "../../../core/rules/money";
import { CUSTOM_ADDON_NAME } from "../../../goods/model/productAddons";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { FormDialog } from "../../../ui/modal/FormDialog";
import { type AddonDraft, changeAddonType } from "../addonDraft";
import { AmountField } from "../form/AmountField";
import { capitalizeTyped } from "../form/capitalizeTyped";
import type { FormStore } from "../form/formStore";
import { PhotoStrip } from "../photos/PhotoStrip";
import { getAddonTexts } from "./addonTexts";

/**
 * The values stay literal types because of "as const", so the control hands back "fixed" or
 * "custom" and not just any string.
 */
const TYPES = [
  { value: "fixed", label: "Precio fijo" },
  { value: "custom", label: CUSTOM_ADDON_NAME },
] as const;

interface AddonEditorProps {
  /**
   * Read once, when the dialog mounts. A later change of this prop doesn't reach the typed draft.
   */
  initial: AddonDraft;
  /** The stored product. Null for a new one. */
  opened: InventoryProduct | null;
  store: FormStore;
  /**
   * Gets the whole draft, not only the changed fields. The dialog doesn't close itself afterwards,
   * so the caller has to remove it.
   */
  apply: (draft: AddonDraft) => void;
  onClose: () => void;
}

export function AddonEditor({ initial, opened, store, apply, onClose }: AddonEditorProps) {
  const texts = getAddonTexts(store.restaurantMode);
  // An empty key marks an add-on that isn't in the list yet. This picks the title and puts the
  // focus on the name.
  const isNew = initial.key === "";
  const [draft, setDraft] = useState(initial);
  // Merges into the latest draft and not the rendered one, so two changes before the next render
  // both survive.
  const change = (fields: Partial<AddonDraft>) => setDraft((typed) => ({ ...typed, ...fields }));
  const { type, name, cost, price, images } = draft;
  const isCustom = type === "custom";
  // The amounts are typed values, and Number turns an empty one into 0. A price of "12" and a cost
  // of "5" give 7, while an empty price with the same cost gives -5, which is shown in the colour
  // for bad values.
  const profit = Number(price) - Number(cost);
  return (
    <FormDialog
      title={isNew ? texts.editor.new : texts.editor.edit}
      backLayerId="inventory:product-edit:addon-editor"
      backLayerLabel={texts.editor.backLayer}
      backLayerPriority={980}
      maxWidth="sm:max-w-xl"
      mobileFull
      closeOnBackdrop={false}
      onSubmit={() => apply(draft)}
      onClose={onClose}
    >
      <p className="text-muted text-small">{texts.editor.note}</p>
      <QuorviTextField
        required
        label="Nombre"
        placeholder={texts.editor.example}
        autoFocus={isNew}
        autoComplete="off"
        autoCapitalize="words"
        disabled={isCustom}
        value={name}
        onChange={(event) => change({ name: capitalizeTyped(event) })}
      />
      <QuorviSegmentedControl
        label={texts.editor.type}
        value={type}
        options={TYPES}
        onChange={(chosen) => chosen !== type && change(changeAddonType(chosen))}
      />
      {!isCustom && (
        <>
          <div className="grid grid-cols-2 gap-3">
            <AmountField isMoney label="Costo" value={cost} onType={(typed) => change({ cost: typed })} />
            <AmountField
              isMoney
              label={texts.editor.price}
              value={price}
              onType={(typed) => change({ price: typed })}
            />
          </div>
          <p className={`-mt-2 text-small tabular-nums ${profit < 0 ? "text-bad" : "text-good"}`}>
            {texts.editor.profit}: {formatMoney(profit)}
          </p>
        </>
      )}
      <LabelledField label={texts.photos.caption} hint={texts.photos.note}>
        <PhotoStrip
          subject="addon"
          photos={images}
          product={opened ?? undefined}
          changePhotos={(photos) => change({ images: photos })}
          settings={store}
        />
      </LabelledField>
    </FormDialog>
  );
}
