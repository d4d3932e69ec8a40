import { toFields } from "../../src/core/rules/cloudValues";
import { toText } from "../../src/core/rules/text";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { type OpenedStore, openStore } from "../openStore";
import { readText } from "../plainData";
import { shippingAccountKeeper, shippingStaff } from "../rights/profileRights";
import { connectStore, disconnectStore, requireCarrierAccess } from "../shipping/carrierAccounts";

/**
 * Functions for the aggregator 99Envios. The local backend plays it by rules of its own:
 * `../shipping/played/sampleCarriers.ts`.
 *
 * A store uses the account that it connected: the sample account, or one that was opened in the portal at
 * `/sample-carriers/`. A browser test connects with `connectCarriers` of `tests/ownerCloud`, and chooses the outcome of
 * the next call with `switchesOf(backend).chooseOutcome({ functionName, outcome, uid })`:
 *
 * | function                            | outcome                | what happens                                            |
 * |-------------------------------------|------------------------|---------------------------------------------------------|
 * | `shippingCreatePreShipment99Envios` | (none)                 | the guide is there at once                              |
 * |                                     | `queued`               | it arrives 3 s later, on the order and in the next poll |
 * |                                     | `queued-then-failed`   | after 3 s it turns out that there is none               |
 * |                                     | `unconfirmed`          | nobody knows: `requiresProviderCheck`                   |
 * |                                     | `refused`              | the carrier's refusal, with its details                 |
 * | `shippingQuote99Envios`             | `without tcc envia`    | these carriers don't answer                             |
 * | `shippingGetGuidePdf99Envios`       | (none)                 | the file, and an address where it is for a while        |
 * |                                     | `web-page`             | only an expired address, which answers a web page       |
 *
 * `failNextCall` causes any other failure, and `delayAnswers` slow answers.
 */
export const shippingFunctions: FunctionGroup = {
  shippingConnectAccount99Envios: {
    async inSteps(request, step) {
      const carriers = await step((call) => {
        const carriers = call.requireService("carriers");
        openToConnect(request, call);
        return carriers;
      });
      const email = readText(request, "email");
      // The password is sent exactly as it was typed, including spaces.
      const access = await carriers.openAccount(email, toText(request.password));
      return step((call) => {
        const { place, account } = openToConnect(request, call);
        const connection = { email, sealedAccess: call.secrets.seal(access) };
        return { ok: true, connected: true, emailMasked: connectStore(call.draft, account, place, connection) };
      });
    },
  },

  shippingDisconnectAccount99Envios(request, call) {
    const { place, account } = openStore(request, call, [shippingAccountKeeper]);
    disconnectStore(call.draft, account, place);
    return { ok: true, connected: false };
  },

  shippingQuote99Envios: {
    async inSteps(request, step) {
      const { carriers, access } = await step((call) => {
        const carriers = call.requireService("carriers");
        const { place, account } = openStore(request, call);
        return { carriers, access: requireCarrierAccess(call, account, place).access };
      });
      return carriers.quoteParcel(toFields(request.quoteRequest), access);
    },
  },

  shippingListOfficePickupPoints99Envios: {
    async inSteps(request, step) {
      const carriers = await step((call) => {
        const carriers = call.requireService("carriers");
        openStore(request, call);
        return carriers;
      });
      return carriers.listPickupOffices(readText(request, "carrier"), readText(request, "cityDane"));
    },
  },
};

/**
 * Opens the store for connecting an account. This needs a right of its own, since the account decides who gets the
 * money that carriers collect.
 */
function openToConnect(request: PlainRecord, call: FunctionCall): OpenedStore {
  const opened = openStore(request, call, [shippingStaff]);
  if (call.actsForStore(opened.place, [shippingAccountKeeper])) return opened;
  throw new ServiceError("PERMISSION_DENIED", "Pide a un administrador que conecte la cuenta de 99Envios.");
}
