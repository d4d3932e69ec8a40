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
  return usePosSale(useShallow((sale) => select(shareTotals({ sale, settings, discountRequests }))));
}

interface PriceSources {
  sale: PosSaleState;
  settings: PosSettings;
  discountRequests: readonly DiscountRequest[];
}

let latest: (PriceSources & { totals: PosTotals }) | undefined;

/** Many components ask for the totals after each change of the sale: they are computed once for all of them. */
function shareTotals(sources: PriceSources): PosTotals {
  const { sale, settings, discountRequests } = sources;
  const isKnown = latest?.sale === sale && latest.settings === settings && latest.discountRequests === discountRequests;
  if (latest && isKnown) return latest.totals;
  const totals = getPosTotals(sale, { settings, data: { discountRequests } });
  latest = { ...sources, totals };
  return totals;
}
