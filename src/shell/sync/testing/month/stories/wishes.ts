import type { SplitPaymentMethod } from "../../../../../core/rules/methodNames";
import { emptyCreditDetails, type PosSaleState } from "../../../../../pos/sale/posSaleState";
import { eva } from "../../customers";

/** What people want at the till, and how. */

export const coffee = { productId: "coffee" };
export const lamp = { productId: "lamp" };
export const cake = { productId: "cake" };

export const byTransfer = (financeWalletId: string) => ({ paymentMethod: "Transferencia", financeWalletId });

/** A parcel that the store's own courier brings to Eva's door. */
export const sent = (shippingAmount: string) => ({ selectedCustomer: eva, hasShipping: true, shippingAmount });

export const onCredit = (
  downPayment: string,
  downPaymentMethod: SplitPaymentMethod = "Efectivo",
): Partial<PosSaleState> => ({
  selectedCustomer: eva,
  paymentMethod: "Fiado",
  isCreditApplied: true,
  fiadoDetails: { ...emptyCreditDetails, downPayment, downPaymentMethod, installments: "3" },
});
