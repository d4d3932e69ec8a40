import type { Draft } from "../draft";
import type { SecretBox } from "../secretBox";
import type { StorePlace } from "../storePlace";
import { connectNumber } from "../whatsapp/connections";
import { allowQuorvi, exchangeCode } from "../whatsapp/played/accounts";

/** Connects a store with a number at the WhatsApp that the local backend simulates. Returns the number's id there. */
export function connectSampleNumber(draft: Draft, secrets: SecretBox, place: StorePlace, phone: string): string {
  const { code, ...chosen } = allowQuorvi(draft, { name: "La Esquina", phone });
  const { account, token } = exchangeCode(draft, code, chosen);
  connectNumber(draft, place, { account, sealedToken: secrets.seal(token) });
  return chosen.phoneNumberId;
}
