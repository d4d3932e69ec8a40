import { findPaymentProvider, takesSurcharge } from "../../src/catalog/payments/paymentProviders";
import type { CheckoutProvider, TransferInstructions } from "../../src/catalog/storefront/checkout/checkoutRecords";
import type { StorePlace } from "../accessRules";
import type { FunctionCall } from "../functionCall";
import {
  type KeptTransferMethod,
  type PaymentAccounts,
  readPaymentAccounts,
  type TransferNumber,
} from "./paymentAccounts";

interface StoreCheckoutSettings {
  /** Buyers pay online at all. */
  checkoutEnabled: boolean;
  /** How long a buyer has to make the transfer: said to them, and nothing ends by it. */
  transferReservationMinutes: number;
  /** Carriers price the buyers' parcels, and can collect the money. */
  shipping99Enabled: boolean;
  /** The carriers to ask, the first of them first; empty for any. */
  carrierPriorities: string[];
}

export function readCheckoutSettings(call: FunctionCall, place: StorePlace): StoreCheckoutSettings {
  const { settings } = readPaymentAccounts(call.draft, place);
  const { checkoutEnabled, transferReservationMinutes, shipping99Enabled, carrierPriorities } = settings;
  return {
    checkoutEnabled,
    transferReservationMinutes,
    shipping99Enabled,
    carrierPriorities: carrierPriorities.filter(Boolean),
  };
}

/** One that buyers may choose now: it is switched on, and connected where it is a gateway. */
export interface StorePaymentMethod {
  id: string;
  provider: Exclude<CheckoutProvider, "cashondelivery">;
  label: string;
  isDefault: boolean;
  environment: "sandbox" | "production";
  /** What the store adds for this gateway. Both 0 where it hasn't agreed to tell buyers of it beforehand. */
  basisPoints: number;
  fixedCop: number;
  /** What buyers read of an account before they have ordered. */
  transfer?: Pick<KeptTransferMethod, "transferMethod" | "bank" | "accountType" | "numberMasked" | "transferKeyMasked">;
}

export function listPaymentMethods(call: FunctionCall, place: StorePlace): StorePaymentMethod[] {
  return listOfferedMethods(readPaymentAccounts(call.draft, place));
}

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
        id,
        provider: "transfer",
        label: "Transferencia bancaria",
        isDefault,
        environment: "production",
        basisPoints: 0,
        fixedCop: 0,
        transfer: { transferMethod, bank, accountType, numberMasked, transferKeyMasked },
      };
    }),
  ];
}

/** The rest is the order's. */
type TransferAccount = Omit<TransferInstructions, "orderId" | "total" | "paymentWindowMinutes" | "isExpired">;

/**
 * In plain: for the buyer of an order that is to be paid there, and for nobody else. Undefined once the store has closed the
 * account.
 */
export function readTransferInstructions(
  call: FunctionCall,
  place: StorePlace,
  methodId: string,
): TransferAccount | undefined {
  const kept = readPaymentAccounts(call.draft, place).transferMethods.find(({ id }) => id === methodId);
  if (!kept) return undefined;
  const { sealedNumbers, ...method } = kept;
  const { number, transferKey, holderDocument } = call.secrets.openRecord<TransferNumber>(sealedNumbers);
  const { transferMethod, bank, accountType, transferKeyType, holderName, holderDocumentType, instructions } = method;
  return {
    transferMethod,
    bank,
    accountType,
    accountNumber: number,
    transferKey,
    transferKeyType,
    holderName,
    holderDocumentType,
    holderDocument,
    instructions,
  };
}
