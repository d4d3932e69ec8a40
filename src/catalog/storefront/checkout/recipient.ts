import { digitsOnly } from "../../../core/rules/text";
import { findRecipientLack } from "../../../shipping/guides/recipient";
import type { BuyerSnapshot } from "./checkoutRecords";
import { type CheckoutPage, type CheckoutState, usesCarriers } from "./checkoutState";
import type { Recipient } from "./keptRecipient";

type RecipientState = Pick<CheckoutState, "customer" | "deliveryMode" | "recipient">;

const findLack = ({ name, document }: BuyerSnapshot) => findRecipientLack({ name, document: digitsOnly(document) });

/** What a carrier has to know of the buyer, and the store's form didn't ask or they left out. */
export function listRecipientFields(state: RecipientState, page: CheckoutPage): (keyof Recipient)[] {
  if (!state.customer || !usesCarriers(state, page)) return [];
  const lack = findLack(state.customer);
  return (["surname", "document"] as const).filter((field) => lack[field]);
}

/** The buyer with what they have told here. */
export function completeBuyer(buyer: BuyerSnapshot, state: RecipientState, page: CheckoutPage): BuyerSnapshot {
  const asked = listRecipientFields(state, page);
  const { surname, document } = state.recipient;
  return {
    ...buyer,
    name: asked.includes("surname") ? `${buyer.name} ${surname}`.trim() : buyer.name,
    document: asked.includes("document") ? document.trim() : buyer.document,
  };
}

/** Until then no order is made: its parcel couldn't leave, and may be paid already. */
export function isRecipientKnown(state: RecipientState, page: CheckoutPage): boolean {
  if (!state.customer || !usesCarriers(state, page)) return true;
  return !Object.values(findLack(completeBuyer(state.customer, state, page))).some(Boolean);
}
