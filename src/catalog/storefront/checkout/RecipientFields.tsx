import { useStore } from "zustand";
import { checkFields } from "../../../ui/controls/fieldFaults";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";
import type { CheckoutViewProps } from "./checkoutState";
import { keepRecipient, type Recipient } from "./keptRecipient";
import { listRecipientFields } from "./recipient";

const FIELDS = {
  surname: { label: "Tus apellidos", autoComplete: "family-name", maxLength: 80 },
  document: { label: "Tu número de documento", autoComplete: "off", inputMode: "numeric", maxLength: 20 },
} as const;

const SECTION_ID = "parcel-recipient";

/** Marks the missing fields and moves the focus there, because they may be out of sight on a phone. */
export function showMissingRecipient(): void {
  const fields = document.getElementById(SECTION_ID);
  if (fields && checkFields(fields)) fields.querySelector("input")?.focus();
}

/** Asks for the data that the carrier needs, if the store's own form didn't ask for them. */
export function RecipientFields({ checkout, page }: Pick<CheckoutViewProps, "checkout" | "page">) {
  const state = useStore(checkout.store);
  const asked = listRecipientFields(state, page);
  if (asked.length === 0) return null;
  const change = (told: Partial<Recipient>) => {
    const recipient = { ...state.recipient, ...told };
    checkout.store.setState({ recipient });
    keepRecipient(page, recipient);
  };
  return (
    <section
      id={SECTION_ID}
      aria-label="Datos para el envío"
      className="flex flex-col gap-3 rounded-card border border-line p-4"
    >
      <p className="text-small">Necesitamos estos datos para enviarte el pedido.</p>
      {asked.map((field) => (
        <QuorviTextField
          key={field}
          {...FIELDS[field]}
          required
          value={state.recipient[field]}
          onChange={({ target }) => change({ [field]: target.value })}
        />
      ))}
    </section>
  );
}
