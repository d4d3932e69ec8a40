import { useMemo, useSyncExternalStore } from "react";
import { useStore } from "zustand";
import type { StoreRow } from "../../../core/rules/storeRow";
import { hasRealEnvios99Guide } from "../../../sales/parcel/envios99Guide";
import { isCustomOrderFinished } from "../../../sales/records/orderStatus";
import {
  isToBeShipped,
  listAwaitingEnvios99Guides,
  listPendingEnvios99GuidePrints,
} from "../../../shipping/guides/guideLists";
import { isRealOrder } from "../guides/guideRequests";
import type { ShippingDesk } from "../shippingDesk";

export interface PendingGuides {
  /** Orders whose guides can be printed. */
  ready: StoreRow[];
  /** Orders whose guides would have to be made first. */
  awaiting: StoreRow[];
}

function findPendingGuides(orders: readonly StoreRow[], printedNumbers: readonly string[]): PendingGuides {
  // Made-to-order work isn't sent before it is finished.
  const parcels = orders.filter(
    (order) =>
      isToBeShipped(order) && isRealOrder(order) && (isCustomOrderFinished(order) || hasRealEnvios99Guide(order)),
  );
  return {
    ready: listPendingEnvios99GuidePrints(parcels, printedNumbers),
    awaiting: listAwaitingEnvios99Guides(parcels, printedNumbers),
  };
}

export const listPendingGuides = ({ state, shell }: ShippingDesk): PendingGuides =>
  findPendingGuides(shell.getState().data.orders, state.getState().printedGuideNumbers);

/** The pending guides, for a window that follows them. */
export function usePendingGuides({ state, shell }: ShippingDesk): PendingGuides {
  const orders = useStore(shell, ({ data }) => data.orders);
  const printedNumbers = useStore(state, ({ printedGuideNumbers }) => printedGuideNumbers);
  return useMemo(() => findPendingGuides(orders, printedNumbers), [orders, printedNumbers]);
}

const NONE: readonly string[] = [];
const followNothing = () => () => {};

/** The guides that were printed on this visit of the page, for its cards. A store that sends no parcels has no desk. */
export function usePrintedGuides(desk: ShippingDesk | undefined): readonly string[] {
  return useSyncExternalStore(
    desk?.state.subscribe ?? followNothing,
    () => desk?.state.getState().printedGuideNumbers ?? NONE,
  );
}
