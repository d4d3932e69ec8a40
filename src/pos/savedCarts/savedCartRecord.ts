import { firstText, toText } from "../../core/rules/text";
import { buildCatalogOrderCustomerSnapshot } from "../../customers/buyer";
import { isGeneralCustomer } from "../../customers/customerList";
import { applyLotCostsToLines } from "../../goods/stock/stockLotConsumption";
import { normalizeSaleItems } from "../../sales/records/saleItems";
import { getQuoteCarrierBrand } from "../../shipping/carrierBrands";
import { getEnvios99QuoteExpiresAt } from "../../shipping/quoteExpiry";
import { findApprovedRequest } from "../cart/discounts/discountAgreement";
import { sortManualCartItemsLast } from "../cart/manual/manualCartItems";
import { findLoadedCatalogOrder } from "../commit/loadedCatalogOrder";
import { normalizePublicCatalogOrder } from "../inbox/buyers/catalogOrderCopy";
import { describeFreeShippingDiscount } from "../sale/keptFreeShipping";
import type { SaleInCommit } from "../sale/saleInCommit";
import { getCatalogOrderSourceKey } from "../storage/catalogCustomerEdits";

/** Everything in the cart, for whoever continues it under this id. */
export function describeCart(commit: SaleInCommit, id: string) {
  const { sale, shell, totals, customer, routing } = commit;
  const { activeStoreId: storeId, selectedProfile, restaurantMode } = shell.settings;
  const order = findLoadedCatalogOrder(commit);
  // As in every new sale, this means nobody in particular.
  const chosen = isGeneralCustomer(customer) ? null : customer;
  const customerSnapshot = buildCatalogOrderCustomerSnapshot(chosen, order, storeId);
  const typedName = sale.customerSearch.trim();
  const { activeInventory } = shell.data;
  const items = sortManualCartItemsLast(sale.cart);
  return {
    id,
    storeId,
    profileId: selectedProfile?.id ?? "",
    profileName: selectedProfile?.name ?? "",
    customerId: firstText(customerSnapshot?.id, customer?.id) || "anonymous",
    customerName: firstText(customerSnapshot?.name, typedName) || (restaurantMode ? "Comensal general" : "General"),
    customerSearch: firstText(customerSnapshot?.name, typedName),
    customerSnapshot,
    cartItems: normalizeSaleItems(applyLotCostsToLines({ items, activeInventory })),
    cartCampaignDecision: sale.cartCampaignDecision,
    discountPercent: sale.discountPercent,
    discountRequestId: findApprovedRequest({ ...sale, loadedSavedCartId: id }, shell.data.discountRequests)?.id ?? "",
    extraProfitAmount: sale.extraProfitAmount,
    total: totals.cartTotal,
    paymentMethod: sale.paymentMethod,
    paymentBreakdown: totals.paymentBreakdown,
    ...routing,
    orderNote: sale.orderNote,
    downPaymentOrderDraft: sale.downPaymentOrderDraft,
    downPaymentMethod: sale.downPaymentMethod,
    cartFreeShippingEnabled: sale.cartFreeShippingEnabled,
    freeShippingDiscount: describeFreeShippingDiscount(sale),
    cashReceived: sale.cashReceived,
    requiresElectronicInvoice: sale.requiresElectronicInvoice,
    fiadoDetails: sale.fiadoDetails,
    shipping: describeShipping(commit, firstText(customerSnapshot?.city, customer?.city)),
    ...describeSource(order && normalizePublicCatalogOrder(order, storeId)),
  };
}

function describeShipping({ sale, shell, totals }: SaleInCommit, city: string) {
  const quote = sale.shippingQuoteSnapshot;
  return {
    enabled: sale.hasShipping || quote !== null,
    ...totals.shippingCharge,
    city,
    origin: shell.settings.shippingOrigin,
    envios99: quote,
    quoteSnapshot: quote,
    quoteExpiresAt: quote ? getEnvios99QuoteExpiresAt(quote) : "",
    carrierName: toText(getQuoteCarrierBrand(quote)?.label),
    carrierLogoUrl: "",
  };
}

function describeSource(order: ReturnType<typeof normalizePublicCatalogOrder> | undefined) {
  return {
    sourceCatalogOrderId: order?.id ?? "",
    sourceCatalogOrderKey: order ? getCatalogOrderSourceKey(order) : "",
    sourceCatalogOrderSnapshot: order ?? null,
  };
}
