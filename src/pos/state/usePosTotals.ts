import { useShallow } from "zustand/react/shallow";
import type { DiscountRequest } from "../cart/discounts/discountRequest";
import type { PosSaleState } from "../sale/posSaleState";
import type { PosSettings } from "../sale/posShell";
import { getPosTotals, type PosTotals } from "../sale/posTotals";
import { usePosSale, usePosShell } from "./PosSaleProvider";

/** The totals of the open sale. With `select`, a component is drawn again only when what it selects changes. */
export function usePosTotals(): PosTotals;
export function usePosTotals<Shown>(select: (totals: PosTotals) => Shown): Shown;
export function usePosTotals(select = (totals: PosTotals): unknown => totals): unknown {
  const settings = usePosShell((shell) => shell.settings);
  const discountRequests = usePosShell(({ data }) => data.discountRequests);
  return usePosSale(useShallow((sale) => select(shareTotals(sale, { settings, discountRequests }))));
}

interface PriceSources {
  settings: PosSettings;
  discountRequests: readonly DiscountRequest[];
}

/** By the sale, since two carts on one page would otherwise replace each other's totals for ever. */
const known = new WeakMap<PosSaleState, PriceSources & { totals: PosTotals }>();

/** Computes the totals once for the many components that ask for them after each change of the sale. */
function shareTotals(sale: PosSaleState, { settings, discountRequests }: PriceSources): PosTotals {
  const last = known.get(sale);
  if (last?.settings === settings && last.discountRequests === discountRequests) return last.totals;
  const totals = getPosTotals(sale, { settings, data: { discountRequests } });
  known.set(sale, { settings, discountRequests, totals });
  return totals;
}
