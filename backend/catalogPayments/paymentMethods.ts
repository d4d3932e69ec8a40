import { findPaymentProvider, takesSurcharge } from "../../src/catalog/payments/paymentProviders";
import type { CheckoutProvider, TransferInstructions } from "../../src/catalog/storefront/checkout/checkoutRecords";
import type { FunctionCall } from "../functionCall";
import type { StorePlace } from "../storePlace";
import {
  type KeptTransferMethod,
  type PaymentAccounts,
  readPaymentAccounts,
  type TransferNumber,
} from "./paymentAccounts";

interface StoreCheckoutSettings {
  /** True when buyers can pay online. */
  checkoutEnabled: boolean;
  /** How long a buyer has to make the transfer. Buyers are told this time, but nothing ends when it is over. */
  transferReservationMinutes: number;
  /** True when carriers price the buyers' parcels, and can collect the money. */
  shipping99Enabled: boolean;
  /** The carriers to ask, in order of preference. Empty for any carrier. */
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

/** A payment method that buyers may choose now. It is switched on and, if it is a gateway, connected. */
export interface StorePaymentMethod {
  id: string;
  provider: Exclude<CheckoutProvider, "cashondelivery">;
  label: string;
  isDefault: boolean;
  environment: "sandbox" | "production";
  /**
   * What the store adds to the price for this gateway. Both values are 0 unless the store has agreed to tell buyers
   * about it beforehand.
   */
  basisPoints: number;
  fixedCop: number;
  /** What buyers can read about an account before they have ordered. */
  transfer?: Pick<KeptTransferMethod, "transferMethod" | "bank" | "accountType" | "numberMasked" | "transferKeyMasked">;
}

export function listPaymentMethods(call: FunctionCall, place: StorePlace): StorePaymentMethod[] {
  return listOfferedMethods(readPaymentAccounts(call.draft, place));
}

/** Lists what buyers may choose now. Empty while the store takes no payments in its catalog. */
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

/** Where to transfer the money. The other fields of the instructions come from the order. */
type TransferAccount = Omit<TransferInstructions, "orderId" | "total" | "paymentWindowMinutes" | "isExpired">;

/**
 * Returns the account's full numbers. They are only for the buyer of an order that is to be paid there. Undefined once
 * the store has removed the account.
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
