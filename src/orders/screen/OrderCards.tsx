import { memo } from "react";
import { CardList } from "../../ui/longList/CardList";
import type { OpenOrderMenu } from "../card/menuEntries";
import { OrderCard } from "../card/OrderCard";
import type { OrderCardPage } from "../card/orderActions";
import type { OrderRow } from "../list/orderRow";
import { getOrderMenuKey, type OrderPlace } from "./ordersPageState";

/** What the page knows of its cards, and what is open on them. */
export interface OrderCardsState {
  page: OrderCardPage;
  openMenuKey: string;
  openMenu: OpenOrderMenu;
  openSummaries: readonly string[];
}

interface OrderCardsProps {
  rows: readonly OrderRow[];
  place: OrderPlace;
  cards: OrderCardsState;
}

/** Drawn again for its own sake alone: on one page there are two such lists, and a letter or a filter concerns one. */
export const OrderCards = memo(function OrderCards({ rows, place, cards }: OrderCardsProps) {
  const { page, openMenuKey, openMenu, openSummaries } = cards;
  return (
    <CardList items={rows} readKey={({ sourceType, id }) => `${sourceType}:${id}`}>
      {({ entry }) => {
        const key = getOrderMenuKey(entry, place);
        return (
          <OrderCard
            order={entry}
            place={place}
            page={page}
            openMenu={openMenuKey === key ? openMenu : undefined}
            isSummaryOpen={openSummaries.includes(key)}
            isPaymentBeingDecided={openMenu.running.buyerPayment === entry.id}
          />
        );
      }}
    </CardList>
  );
});
