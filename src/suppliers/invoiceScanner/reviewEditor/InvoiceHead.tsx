/*
 * Edits the fields that belong to the invoice as a whole rather than to a line or a total. One
 * selector picks them from the store of the edited draft, and each input writes its change
 * straight back, so the component holds no copy of what was typed. The currency is put in capitals
 * on the way: "cop" is stored as "COP".
 */
import { useStore } from "zustand";
import { useShallow } from "zustand/react/shallow";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviDateField } from "../../../ui/controls/QuorviDateField";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import { MovementSelect } from "../MovementSelect";
import type { EditedInvoiceDraft, EditedPartProps } from "./editedDraft";

/** Edits the invoice's number, date and issuer. */
export function InvoiceHead({ store, texts, disabled }: EditedPartProps) {
  // selectHead builds a new object at each call, which would count as a change every time.
  // useShallow compares the six fields instead, so typing in a line or a total doesn't redraw the
  // head.
  const { direction, documentNumber, issueDate, currency, issuer, cufe } = useStore(store, useShallow(selectHead));
  // setState merges only the top level of the draft. The issuer is nested, so its inputs pass a
  // whole one with `...issuer`; without that, typing a name would drop the tax id.
  const change = (fields: Partial<EditedInvoiceDraft>) => store.setState(fields);
  const field = { disabled, autoComplete: "off", spellCheck: false };
  return (
    <section className="@container">
      <div className="grid grid-cols-12 gap-x-3 gap-y-4">
        <MovementSelect
          texts={texts}
          value={direction}
          disabled={disabled}
          onChange={(chosen) => change({ direction: chosen })}
          className="col-span-12 @2xl:col-span-3"
        />
        <QuorviTextField
          {...field}
          label="Número de factura"
          className="col-span-12 @2xl:col-span-3"
          value={documentNumber}
          onChange={({ target }) => change({ documentNumber: target.value })}
        />
        <LabelledField label="Fecha" className="col-span-8 @2xl:col-span-4">
          <QuorviDateField
            ariaLabel="Fecha"
            disabled={disabled}
            value={issueDate}
            onChange={(day) => change({ issueDate: day })}
          />
        </LabelledField>
        <QuorviTextField
          {...field}
          label="Moneda"
          className="col-span-4 @2xl:col-span-2"
          maxLength={3}
          autoCapitalize="characters"
          value={currency}
          onChange={({ target }) => change({ currency: target.value.toUpperCase() })}
        />
        <QuorviTextField
          {...field}
          label="Proveedor o emisor"
          className="col-span-12 @2xl:col-span-5"
          value={issuer.name}
          onChange={({ target }) => change({ issuer: { ...issuer, name: target.value } })}
        />
        <QuorviTextField
          {...field}
          label="NIT del emisor"
          className="col-span-12 @2xl:col-span-3"
          value={issuer.taxId}
          onChange={({ target }) => change({ issuer: { ...issuer, taxId: target.value } })}
        />
        <QuorviTextField
          {...field}
          label="CUFE/CUDE"
          className="col-span-12 @2xl:col-span-4"
          inputClassName="font-mono"
          value={cufe}
          onChange={({ target }) => change({ cufe: target.value })}
        />
      </div>
    </section>
  );
}

/**
 * `issuer` is handed on as the same object. A copy made here would look changed at each
 * comparison, because useShallow goes only one level deep.
 */
function selectHead({ direction, documentNumber, issueDate, currency, issuer, cufe }: EditedInvoiceDraft) {
  return { direction, documentNumber, issueDate, currency, issuer, cufe };
}
