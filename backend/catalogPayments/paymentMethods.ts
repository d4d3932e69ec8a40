import { findPaymentProvider, takesSurcharge } from "../../src/catalog/payments/paymentProviders";
import type { StorePlace } from "../accessRules";
import { ServiceError } from "../errors";
import type { FunctionCall } from "../functionCall";
import { type PaymentAccounts, readPaymentAccounts, type TransferNumber } from "./paymentAccounts";
import type {
  ListPaymentMethods,
  ReadCheckoutSettings,
  ReadTransferAccount,
  StorePaymentMethod,
} from "./storePayments";

export const readCheckoutSettings: ReadCheckoutSettings = (call, place) => {
  const { settings } = readPaymentAccounts(call.draft, place);
  const { checkoutEnabled, transferReservationMinutes, shipping99Enabled, carrierPriorities } = settings;
  return {
    checkoutEnabled,
    transferReservationMinutes,
    shipping99Enabled,
    carrierPriorities: carrierPriorities.filter(Boolean),
  };
};

export const listPaymentMethods: ListPaymentMethods = (call, place) =>
  listOfferedMethods(readPaymentAccounts(call.draft, place));

/** What buyers may choose now: nothing while the store takes no payments in its catalog. */
export function listOfferedMethods({ settings, connections, transferMethods }: PaymentAccounts): StorePaymentMethod[] {
  if (!settings.checkoutEnabled) return [];
  const gateways = connections.filter(({ status, enabled }) => status === "connected" && enabled);
  const transfers = settings.transferEnabled ? transferMethods.filter(({ enabled }) => enabled) : [];
  return [
    ...gateways.map(({ id, provider, isDefault, environment }): StorePaymentMethod => {
      const { enabled, acknowledgementAccepted, basisPoints = 0, fixedCop = 0 } = settings.adjustments[provider] ?? {};
      const isAdded = enabled === true && acknowledgementAccepted === true && takesSurcharge(provider);
      const surcharge = isAdded ? { basisPoints, fixedCop } : { basisPoints: 0, fixedCop: 0 };
      const label = findPaymentProvider(provider)?.label ?? provider;
      return { id, provider, label, isDefault, environment, ...surcharge };
    }),
    ...transfers.map(({ id, isDefault, ...method }): StorePaymentMethod => {
      const { transferMethod, bank, accountType, numberMasked, transferKeyMasked } = method;
      return {
        ...{ id, provider: "transfer", label: "Transferencia bancaria", isDefault, environment: "production" },
        ...{ basisPoints: 0, fixedCop: 0 },
        transfer: { transferMethod, bank, accountType, numberMasked, transferKeyMasked },
      };
    }),
  ];
}

/** In plain: for the buyer of an order that is to be paid there, and for nobody else. */
export const readTransferInstructions: ReadTransferAccount = (call, place, methodId) => {
  const { sealedNumbers, ...method } = findTransferMethod(call, place, methodId);
  const { number, transferKey, holderDocument } = call.secrets.openRecord<TransferNumber>(sealedNumbers);
  const { transferMethod, bank, accountType, transferKeyType, holderName, holderDocumentType, instructions } = method;
  return {
    ...{ transferMethod, bank, accountType, accountNumber: number, transferKey, transferKeyType },
    ...{ holderName, holderDocumentType, holderDocument, instructions },
  };
};

function findTransferMethod(call: FunctionCall, place: StorePlace, methodId: string) {
  const method = readPaymentAccounts(call.draft, place).transferMethods.find(({ id }) => id === methodId);
  if (method) return method;
  throw new ServiceError(
    "FAILED_PRECONDITION",
    "La tienda ya no recibe transferencias en esa cuenta. Elige otro medio.",
  );
}
