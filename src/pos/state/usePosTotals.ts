import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import { findApprovedDiscount } from "../cart/discounts/discountAgreement";
import { getEditedCarrierAmount } from "../sale/editedTransaction";
import { computePosTotals, type PosTotals, type PricedSale } from "../sale/posTotals";
import { usePosSale, usePosShell } from "./PosSaleProvider";

export function usePosTotals(): PosTotals {
  const settings = usePosShell((shell) => shell.settings);
  const requests = usePosShell(({ data }) => data.discountRequests);
  const requestId = usePosSale(({ loadedDiscountRequestId }) => loadedDiscountRequestId);
  const providerAmount = usePosSale(getEditedCarrierAmount);
  const sale = usePosSale(
    useShallow(
      (state): PricedSale => ({
        cart: state.cart,
        paymentMethod: state.paymentMethod,
        paymentBreakdown: state.paymentBreakdown,
        discountPercent: state.discountPercent,
        extraProfitAmount: state.extraProfitAmount,
        hasShipping: state.hasShipping,
        shippingAmount: state.shippingAmount,
        shippingQuoteSnapshot: state.shippingQuoteSnapshot,
        cartFreeShippingEnabled: state.cartFreeShippingEnabled,
        downPaymentOrderDraft: state.downPaymentOrderDraft,
      }),
    ),
  );
  return useMemo(() => {
    const approvedDiscount = findApprovedDiscount({ cart: sale.cart, loadedDiscountRequestId: requestId }, requests);
    return computePosTotals(sale, settings, { approvedDiscount, providerAmount });
  }, [sale, settings, requests, requestId, providerAmount]);
}
