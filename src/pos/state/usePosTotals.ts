import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import { usePosSale, usePosShell } from "./PosSaleProvider";
import { findApprovedDiscount } from "./posDerived";
import type { PosSaleState } from "./posSaleState";
import type { PosShell } from "./posShell";
import { computePosTotals, type PosTotals, type PricedSale } from "./posTotals";

/** For what runs outside of a component's drawing. */
export function getPosTotals(sale: PosSaleState, { data, settings }: PosShell): PosTotals {
  return computePosTotals(sale, settings, { approvedDiscount: findApprovedDiscount(sale, data.discountRequests) });
}

export function usePosTotals(): PosTotals {
  const settings = usePosShell((shell) => shell.settings);
  const requests = usePosShell(({ data }) => data.discountRequests);
  const requestId = usePosSale(({ loadedDiscountRequestId }) => loadedDiscountRequestId);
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
    const approvedDiscount = findApprovedDiscount({ loadedDiscountRequestId: requestId }, requests);
    return computePosTotals(sale, settings, { approvedDiscount });
  }, [sale, settings, requests, requestId]);
}
