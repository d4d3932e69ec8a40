import { toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import { readStoredJson, writeStored } from "../../../core/runtime/deviceStorage";
import type { BuyerSnapshot } from "./checkoutRecords";

/** What a carrier needs to know about the buyer, and their form didn't contain. */
export interface Recipient {
  surname: string;
  document: string;
}

interface Buyer {
  catalogId: string;
  customer: Pick<BuyerSnapshot, "id"> | null;
}

const getKey = ({ catalogId, customer }: Buyer) => `quorvi:parcel-recipient:v1:${catalogId}:${customer?.id ?? ""}`;

/** Keeps the data for the return from a gateway. They are deleted with the tab, because others may use the device. */
export function keepRecipient(buyer: Buyer, recipient: Recipient): void {
  writeStored(getKey(buyer), JSON.stringify(recipient), "sessionStorage");
}

export function readKeptRecipient(buyer: Buyer): Recipient {
  const { surname, document } = toFields(readStoredJson(getKey(buyer), "sessionStorage"));
  return { surname: toText(surname), document: toText(document) };
}
