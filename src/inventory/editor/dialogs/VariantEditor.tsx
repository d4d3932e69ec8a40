/*
 * Lets a person type one variant in a dialog, held as a local draft until it is submitted. Plain
 * fields merge their change straight into the draft, while changes to the list of codes first pass
 * through a recount of units. A connected reader feeds the same two paths. Submitting checks the
 * draft, hands its type over to be shared and then passes the whole draft to the caller, who puts
 * it into the product's form. The smaller components below keep no state: they get the draft and
 * the function that changes it.
 */
import { useState } from "react";
import { formatMoney } from "../../../core/rules/money";
import { findProductBarcodeEntry } from "../../../core/rules/productCodes";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { countUncodedUnits } from "../../../goods/model/productStock";
import { getVariantKey } from "../../../goods/model/selectableVariants";
import { findProductByCode } from "../../../goods/stock/findProduct";
import { isKeptInWholeUnits, labelWithUnit } from "../../../goods/stock/productWeightPricing";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { FormDialog } from "../../../ui/modal/FormDialog";
import { useKeyboardWedgeScanner } from "../../../ui/scanner/useKeyboardWedgeScanner";
import { InternalQrToggle } from "../../internalQr/InternalQrToggle";
import { generateInternalQrCode, switchInternalQr } from "../../internalQr/internalQrCodes";
import { AmountField } from "../form/AmountField";
import { CodeList } from "../form/CodeList";
import { capitalizeTyped } from "../form/capitalizeTyped";
import { FormOption } from "../form/FormOption";
import type { FormStore } from "../form/formStore";
import { PackageFields, variantMeasures } from "../form/sections/MeasuresSection";
import { PhotoStrip } from "../photos/PhotoStrip";
import { countUnitsByCode, increaseCode, removeCode, setCodeQuantity } from "../productCodes";
import type { ProductForm } from "../productForm";
import { useVariableTypes } from "../variableTypes";
import { findVariantProblem, type VariantDraft } from "../variantDraft";
import { VariantComponents } from "./VariantComponents";
import { VariantTypeField } from "./VariantTypeField";
import { getVariantTexts, type VariantTexts } from "./variantTexts";

interface VariantEditorProps {
  /**
   * An empty key marks a variant that is not in the form yet.
   */
  initial: VariantDraft;
  /**
   * The product as it is being edited. It is only read here; the result leaves through apply.
   */
  form: ProductForm;
  /** The stored product. Null for a new one. */
  opened: InventoryProduct | null;
  store: FormStore;
  /**
   * Receives the whole draft, and only after findVariantProblem has found nothing wrong with it.
   */
  apply: (draft: VariantDraft) => void;
  onClose: () => void;
}

/**
 * Edits one variant. It becomes part of the product when it is applied. Until then, typing a letter here draws nothing
 * else again.
 */
export function VariantEditor({ initial, form, opened, store, apply, onClose }: VariantEditorProps) {
  const { restaurantMode, inventory, showNotification } = store;
  const texts = getVariantTexts(restaurantMode);
  // Decides the title, and whether the name field takes the focus on opening.
  const isNew = initial.key === "";
  // The initial draft is read on the first render only. To edit another variant, the editor has to
  // be mounted anew, as the list does by removing it whenever its own draft is null.
  const [draft, setDraft] = useState(initial);
  // Merges into the latest draft and not into the one this render saw, so two changes in a row
  // both survive.
  const change = (fields: Partial<VariantDraft>) => setDraft((typed) => ({ ...typed, ...fields }));
  const variableTypes = useVariableTypes(store);
  // The variant as it stands in the form, untouched by what is typed here. It is undefined if no
  // variant has the key, and the code counts below are given it as their point of comparison.
  const before = form.variants.find((variant) => getVariantKey(variant) === initial.key);
  // Every change to the list of codes goes through here, so that the codes and the fields counted
  // from them enter the draft in one update. The counted fields are spread last and win where both
  // carry the same name.
  const changeCodes = (codes: Pick<VariantDraft, "barcodes">) =>
    change({ ...codes, ...countUnitsByCode(draft, codes, before) });
  // Passes both the form and the draft, because codes typed in either may not be in the inventory
  // yet. It stays a function so that switchInternalQr receives the means to make a code, and not a
  // code made on every render.
  const generateQr = () => generateInternalQrCode("V", { ...store, productId: opened?.id, typed: [form, draft] });

  /** Takes a code from a connected reader, which would otherwise write it wherever somebody is typing. */
  const takeCode = (code: string) => {
    // A match ends the scan before the draft is touched. The message names the owner, or says
    // "otro producto" if the owner has no name.
    const codeOwner = findProductByCode(inventory, code, opened?.id);
    if (codeOwner) return showNotification(`Este código ya pertenece a ${codeOwner.name || "otro producto"}.`, "error");
    // A code without an entry in the draft only replaces the text of the code field. A code that
    // has an entry is counted instead: it gets one more unit, and the person is told so.
    if (!findProductBarcodeEntry(draft, code)) return change({ barcode: code });
    changeCodes(increaseCode(draft, code));
    showNotification(`Código ${code} actualizado: +1 unidad añadida.`);
  };
  // Follows the same condition as the code field below, which a restaurant doesn't get to see.
  useKeyboardWedgeScanner(takeCode, !restaurantMode);

  const submit = () => {
    const problem = findVariantProblem(draft, store);
    // Leaves the dialog open with everything typed, so that the person can correct it.
    if (problem) return showNotification(problem, "error");
    // Not awaited: storing the type for the whole store must not hold up applying the variant, for
    // example without a network.
    void variableTypes.share(draft.type);
    // Nothing closes the editor in this function. The list's apply clears its draft, and that
    // removes the editor.
    apply(draft);
  };
  return (
    <FormDialog
      tellsFaults
      title={isNew ? texts.editor.new : texts.editor.edit}
      backLayerId="inventory:product-edit:variant-editor"
      backLayerLabel={texts.editor.backLayer}
      backLayerPriority={980}
      maxWidth="sm:max-w-xl"
      mobileFull
      closeOnBackdrop={false}
      submitLabel="Aplicar al producto"
      onSubmit={submit}
      onClose={onClose}
    >
      <div className="quorvi-field-row grid grid-cols-2 gap-x-3 gap-y-4">
        <VariantTypeField
          texts={texts.type}
          value={draft.type}
          choose={(type) => change({ type })}
          {...variableTypes}
        />
        <QuorviTextField
          required
          label={texts.name.label}
          placeholder={texts.name.example}
          autoFocus={isNew}
          autoComplete="off"
          autoCapitalize="words"
          value={draft.name}
          onChange={(event) => change({ name: capitalizeTyped(event) })}
        />
        <VariantStock draft={draft} change={change} form={form} restaurantMode={restaurantMode} />
        {!restaurantMode && (
          <QuorviTextField
            label="Codigo variable"
            placeholder="Codigo"
            autoComplete="off"
            autoCorrect="off"
            autoCapitalize="none"
            spellCheck={false}
            value={draft.barcode}
            onChange={({ target }) => change({ barcode: target.value })}
            // A barcode reader ends with Enter, which would apply a variant that is only half filled in.
            onKeyDown={(event) => event.key === "Enter" && event.preventDefault()}
          />
        )}
      </div>
      <CodeList
        title="Códigos de esta variable"
        totalLabel="Stock"
        barcodes={draft.barcodes}
        uncodedUnits={countUncodedUnits(before, { barcodes: draft.barcodes })}
        onQuantity={(code, quantity) => changeCodes(setCodeQuantity(draft, code, quantity))}
        onRemove={(code) => changeCodes(removeCode(draft, code))}
      />
      <div className="rounded-card border border-line">
        <OwnPrice draft={draft} change={change} texts={texts} isWeighed={form.weightPricingEnabled} />
        <VariantComponents draft={draft} change={change} store={store} texts={texts.components} />
        {!restaurantMode && hasPlainStock(draft) && (
          <InternalQrToggle
            internalQrEnabled={draft.internalQrEnabled}
            internalQrCode={draft.internalQrCode}
            onToggle={(isOn) => change(switchInternalQr(isOn, draft.internalQrCode, generateQr))}
            kind="variable"
            name={draft.name}
            showNotification={showNotification}
          />
        )}
        {!restaurantMode && (
          <FormOption
            label="Usar peso y medidas propias"
            description="Si está apagado, esta variable usa las medidas generales del producto."
            isOn={draft.shippingPackageEnabled}
            onChange={(shippingPackageEnabled) => change({ shippingPackageEnabled })}
          >
            <PackageFields measures={variantMeasures} form={draft} change={change} />
          </FormOption>
        )}
      </div>
      <LabelledField label={texts.photos.caption} hint={texts.photos.note}>
        <PhotoStrip
          subject="variant"
          photos={draft.images}
          product={opened ?? undefined}
          changePhotos={(images) => change({ images })}
          settings={store}
        />
      </LabelledField>
      <p className="text-muted text-small">{texts.editor.note}</p>
    </FormDialog>
  );
}

/**
 * What the parts of the editor share. A part passes only the fields it alters, and the rest of the
 * draft stays as it is.
 */
interface VariantPartProps {
  draft: VariantDraft;
  change: (fields: Partial<VariantDraft>) => void;
}

/** Returns whether the stock is typed, because neither codes nor components determine it. */
function hasPlainStock({ componentStockEnabled, barcodes }: VariantDraft): boolean {
  // A single code is enough to make this false, whatever its quantity. The stock field and the
  // internal QR option both depend on it, so adding the first code hides the two together.
  return !componentStockEnabled && barcodes.length === 0;
}

function VariantStock({ draft, change, form, restaurantMode }: VariantPartProps & StockPlace) {
  // Hiding the field doesn't clear the draft's stock. The text is still there when the last code
  // is removed.
  if (!hasPlainStock(draft)) return null;
  // Both settings are needed: a product made to order that may not be sold without stock keeps the
  // plain label. This changes the wording only; it doesn't check anything.
  const isOptional = form.madeToOrder && form.allowSaleWithoutStock;
  const shopLabel = isOptional ? "Stock (opcional por encargo)" : "Stock";
  // Whether decimals are allowed and how the unit is named come from the product's form, so all
  // variants of one product take the same kind of amount.
  return (
    <AmountField
      label={restaurantMode ? "Porciones disponibles" : shopLabel}
      placeholder={restaurantMode ? "Disponibilidad" : labelWithUnit("Stock", form)}
      allowDecimal={form.weightPricingEnabled}
      isCount={isKeptInWholeUnits(form)}
      value={draft.stock}
      onType={(stock) => change({ stock })}
    />
  );
}

/**
 * What the stock field needs to know beyond the draft itself.
 */
interface StockPlace {
  form: ProductForm;
  restaurantMode: boolean;
}

function OwnPrice({ draft, change, texts, isWeighed }: VariantPartProps & { texts: VariantTexts; isWeighed: boolean }) {
  // Prices are kept as typed, and an empty text counts as 0. With a price of 5000 and no cost the
  // profit is 5000; with a cost of 3000 and no price it is -3000, shown in the colour for a loss.
  const profit = Number(draft.price) - Number(draft.cost);
  // Shared by cost and price, so that both accept decimals under the same condition: the product
  // is sold by weight.
  const field = { allowDecimal: isWeighed, isMoney: true };
  return (
    <FormOption
      label={texts.cost.label}
      isOn={draft.hasDifferentCost}
      onChange={(hasDifferentCost) => change({ hasDifferentCost })}
    >
      <div className="quorvi-field-row grid grid-cols-2 gap-3">
        <AmountField {...field} label={texts.cost.cost} value={draft.cost} onType={(cost) => change({ cost })} />
        <AmountField
          {...field}
          required
          label={texts.cost.price}
          value={draft.price}
          onType={(price) => change({ price })}
        />
      </div>
      <p className={`text-small tabular-nums ${profit < 0 ? "text-bad" : "text-good"}`}>
        {texts.profit}: {formatMoney(profit)}
      </p>
    </FormOption>
  );
}
