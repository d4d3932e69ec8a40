import { toFields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import { getOrderFormAnswers } from "../../sales/records/formAnswers";
import { getBusinessDates } from "../../sales/records/operationalDate";
import type { SaleRecord } from "../../sales/records/saleRecords";
import type { SaleInCommit } from "../sale/saleInCommit";
import { findLoadedCatalogOrder } from "./loadedCatalogOrder";

/** One attempt to record a sale. Tried again, it has the same code and time, and is the same sale. */
export interface SaleAttempt {
  clientMutationId: string;
  orderNumber: string;
  startedAt: string;
}

/** Fields that sales, orders and store credit have in common. */
export function buildTransactionFields(
  { sale, shell, totals, customer, items }: SaleInCommit,
  { clientMutationId, orderNumber, startedAt }: SaleAttempt,
) {
  const { activeStoreId, selectedProfile, backdatedSaleDate } = shell.settings;
  const profileId = selectedProfile?.id ?? "";
  const profileName = selectedProfile?.name ?? "";
  // An order that came back with its voided sale is only in the cart.
  const buyerOrder = findLoadedCatalogOrder({ sale, shell }) ?? toFields(sale.loadedCatalogOrder);
  const formAnswers = getOrderFormAnswers(buyerOrder);
  const buyerOrderNumber = firstText(buyerOrder.buyerOrderNumber, buyerOrder.orderNumber);
  return {
    storeId: activeStoreId,
    orderNumber,
    ...(buyerOrderNumber && { buyerOrderNumber }),
    clientMutationId,
    ...getBusinessDates(new Date(startedAt), backdatedSaleDate),
    createdAt: startedAt,
    updatedAt: startedAt,
    customerId: customer?.id || "anonymous",
    customerName: customer?.name || "General",
    customerSnapshot: customer && { ...customer },
    ...(formAnswers.length > 0 && { formAnswers }),
    items,
    subtotal: totals.cartSubtotal,
    discountPercent: totals.discountPercent,
    discountAmount: totals.discountAmount,
    promotionCampaign: null,
    freeShippingAdjustment: describeFreeShipping({ sale, totals }),
    extraProfitAmount: totals.extraProfitAmount,
    shipping: {
      enabled: sale.hasShipping,
      ...totals.shippingCharge,
      city: toText(customer?.city),
    },
    total: totals.cartTotal,
    profileId,
    profileNameSnapshot: profileName,
    sellerId: profileId,
    sellerName: profileName,
  };
}

/**
 * Notes whether the shipping is free, so that a later change of the sale finds it: the discount then follows the shipping again, and
 * not the goods.
 */
export function describeFreeShipping({
  sale,
  totals,
}: Pick<SaleInCommit, "sale" | "totals">): SaleRecord["freeShippingAdjustment"] {
  if (!totals.freeShippingApplies) return { source: "none" };
  return { source: sale.cartFreeShippingEnabled ? "order" : "store" };
}

export function buildPaymentFields({ sale, totals, routing }: SaleInCommit) {
  return {
    paymentMethod: sale.paymentMethod,
    paymentBreakdown: totals.paymentBreakdown,
    cardSurchargePercent: totals.cardSurchargePercent,
    cardSurchargeAmount: totals.cardSurchargeAmount,
    ...routing,
  };
}
