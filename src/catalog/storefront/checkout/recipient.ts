import { digitsOnly } from "../../../core/rules/text";
import { findRecipientLack } from "../../../shipping/guides/recipient";
import type { BuyerSnapshot } from "./checkoutRecords";
import { type CheckoutPage, type CheckoutState, usesCarriers } from "./checkoutState";
import type { Recipient } from "./keptRecipient";

type RecipientState = Pick<CheckoutState, "customer" | "deliveryMode" | "recipient">;

const findLack = ({ name, document }: BuyerSnapshot) => findRecipientLack({ name, document: digitsOnly(document) });

/** Lists what a carrier needs to know about the buyer and the store's form doesn't say. */
export function listRecipientFields(state: RecipientState, page: CheckoutPage): (keyof Recipient)[] {
  if (!state.customer || !usesCarriers(state, page)) return [];
  const lack = findLack(state.customer);
  return (["surname", "document"] as const).filter((field) => lack[field]);
}

/** Returns the buyer together with the data that they have entered here. */
export function completeBuyer(buyer: BuyerSnapshot, state: RecipientState, page: CheckoutPage): BuyerSnapshot {
  const asked = listRecipientFields(state, page);
  const { surname, document } = state.recipient;
  return {
    ...buyer,
    name: asked.includes("surname") ? `${buyer.name} ${surname}`.trim() : buyer.name,
    document: asked.includes("document") ? document.trim() : buyer.document,
  };
}

/**
 * Returns whether the carrier's data are complete. Without them no order is placed, because it might be paid while its
 * parcel couldn't be sent.
 */
export function isRecipientKnown(state: RecipientState, page: CheckoutPage): boolean {
  if (!state.customer || !usesCarriers(state, page)) return true;
  return !Object.values(findLack(completeBuyer(state.customer, state, page))).some(Boolean);
}
