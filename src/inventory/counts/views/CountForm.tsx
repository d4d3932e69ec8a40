/*
 * Edits the counted number and the note of one item. What is typed lives in the shared state under
 * the product id, not in this form, so it outlasts closing the card. It covers the saved values of
 * the row until a save succeeds and clears it.
 */
import { useEffect, useRef } from "react";
import { isKeptInWholeUnits, labelWithUnit } from "../../../goods/stock/productWeightPricing";
import { CheckedForm } from "../../../ui/controls/CheckedForm";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviBufferedTextarea } from "../../../ui/controls/QuorviBufferedTextarea";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import type { InventoryVerificationRow } from "../countRows";
import type { CountViewProps } from "./countView";

interface CountFormProps extends Pick<CountViewProps, "state" | "actions" | "texts"> {
  row: InventoryVerificationRow;
}

/** The form for the counted units and a note. */
export function CountForm({ row, state, actions, texts }: CountFormProps) {
  const { productId, productKind, sourceGroupName } = row;
  // Undefined while nothing is typed. The fields fall back with ?? and not ||, so a number that
  // somebody has emptied stays empty: over a saved 9, a typed "" shows nothing instead of the 9.
  const typed = state.typed.get(productId);
  const form = useRef<HTMLFormElement>(null);
  const isScanned = state.scannedItemId === productId;
  // After a scan, the number is typed next.
  useEffect(() => {
    // Runs on mount as well, so a form that appears because of the scan takes the focus too.
    if (isScanned) form.current?.querySelector("input")?.focus();
  }, [isScanned]);
  // The update-block attribute is present only while something typed is unsaved. For that reason
  // the note reports a change only if its text differs from what is shown: an unchanged text would
  // otherwise mark the item as typed.
  return (
    <CheckedForm
      tellsFaults
      ref={form}
      data-quorvi-update-block={typed ? "true" : undefined}
      onSubmit={() => actions.saveCount(row)}
      className="flex flex-col gap-3 border-line border-t p-3"
    >
      {productKind === "derived_product" && <p className="text-small text-warn">{texts.derivedCountHelp}</p>}
      {productKind === "component" && (
        <p className="text-muted text-small">{texts.componentCountHelp(sourceGroupName)}</p>
      )}
      <QuorviNumberField
        required
        label={labelWithUnit(texts.physicalCountLabel, row.product)}
        allowDecimal
        isCount={isKeptInWholeUnits(row.product, row.virtualStock)}
        placeholder="0"
        autoComplete="off"
        enterKeyHint="done"
        value={typed?.physicalStock ?? String(row.physicalStock)}
        onChange={({ target }) => actions.type(productId, { physicalStock: target.value })}
        onFocus={({ target }) => target.select()}
      />
      <LabelledField label="Nota breve">
        <QuorviBufferedTextarea
          aria-label="Nota breve"
          rows={2}
          placeholder={texts.countNotePlaceholder}
          value={typed?.note ?? row.note}
          onChange={({ target }) =>
            target.value !== (typed?.note ?? row.note) && actions.type(productId, { note: target.value })
          }
        />
      </LabelledField>
      <QuorviPrimaryButton type="submit" className="min-h-12">
        {texts.saveCountAction}
      </QuorviPrimaryButton>
    </CheckedForm>
  );
}
