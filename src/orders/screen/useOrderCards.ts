/*
 * Builds the state that the order cards share, split by what makes it change. The page object
 * depends neither on the shell nor on the open menu, while what an open menu needs is held apart
 * and follows both the shell and the running tasks. The menu's key belongs to the caller: a card's
 * press asks for a change through show, and the new key comes back with the next render. The open
 * summaries are kept here.
 */
import { useLayoutEffect, useMemo, useRef, useState } from "react";
import type { TeamProfile } from "../../core/rules/profiles";
import type { CustomerRecord } from "../../customers/customerRecord";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import type { ShowNotification } from "../../ui/feedback/notification";
import { listStoreSales } from "../cancellation/cancellationShell";
import { findInventoryProductForItem } from "../card/itemImages";
import type { OrderActions, OrderCardPage, RunningOrderTasks } from "../card/orderActions";
import { getOrderEditTransaction } from "../edit/editRoad";
import { copyGuideNumber } from "./copyGuideNumber";
import type { OrderCardsState } from "./OrderCards";
import type { OrderPermissions } from "./orderPermissions";
import type { OrdersShell } from "./ordersShell";

interface OrderCardsSource {
  shell: OrdersShell;
  permissions: OrderPermissions;
  profiles: readonly TeamProfile[];
  customers: readonly CustomerRecord[];
  activeInventory: readonly InventoryProduct[];
  showNotification: ShowNotification;
  actions: OrderActions;
  running: RunningOrderTasks;
  printedGuides: readonly string[];
  /** The key of the open menu; empty without one. */
  menuKey: string;
  show: (change: { menuKey: string }) => void;
  onMenuOpened: (order: Parameters<OrderCardPage["toggleOrderActionsMenu"]>[1]) => void;
}

/** What all cards of the page have in common, and what is open on them. */
export function useOrderCards(source: OrderCardsSource): OrderCardsState {
  const { shell, permissions, profiles, customers, showNotification, actions, running, printedGuides } = source;
  const { menuKey: openMenuKey, show, onMenuOpened } = source;
  const [openSummaries, setOpenSummaries] = useState<readonly string[]>([]);
  const inventory = usePicturedInventory(source.activeInventory);
  // Lets the toggle compare with the open key without page depending on it; otherwise every opened
  // or closed menu would give all cards a new page.
  const shownMenu = useRef(openMenuKey);
  useLayoutEffect(() => {
    shownMenu.current = openMenuKey;
  });

  const page = useMemo<OrderCardPage>(
    () => ({
      permissions,
      actions,
      profiles,
      // The product found here can carry an earlier stock, since the list is replaced only when
      // its length changes.
      findProduct: (item) => findInventoryProductForItem(item, inventory),
      toggleOrderActionsMenu(key, order) {
        // With "all:order:7" open, the same key closes the menu, while "shipping:order:7" takes
        // its place and is reported as opened. Closing reports nothing.
        const isOpen = shownMenu.current === key;
        show({ menuKey: isOpen ? "" : key });
        if (!isOpen) onMenuOpened(order);
      },
      closeOrderActionsMenu: () => show({ menuKey: "" }),
      // Works on the list that React hands over, so page needs no dependency on the open
      // summaries.
      toggleOrderSummary: (key) =>
        setOpenSummaries((open) => (open.includes(key) ? open.filter((other) => other !== key) : [...open, key])),
      copyGuideNumber: (guideNumber) => copyGuideNumber(guideNumber, showNotification),
      showNotification,
    }),
    [permissions, actions, profiles, inventory, show, onMenuOpened, showNotification],
  );
  // The shell changes with each sale and so does this object, which is why it isn't a part of
  // page.
  const openMenu = useMemo(
    () => ({
      customers,
      running,
      printedGuides,
      // Looks through the sales and layaways when it is asked, not for every order beforehand.
      hasEditTransaction(order: OrderListEntry) {
        const { activeStoreId } = shell.settings;
        const store = { activeStoreId, sales: listStoreSales(shell), layaways: shell.data.layaways };
        return getOrderEditTransaction(order, store).transaction !== null;
      },
    }),
    [customers, running, printedGuides, shell],
  );
  return useMemo(() => ({ page, openMenuKey, openMenu, openSummaries }), [page, openMenuKey, openMenu, openSummaries]);
}

/**
 * The products as the cards show them. Each sale changes the stock and no picture, so it draws no card again; products that
 * come or go do: on a new device they arrive after the orders.
 */
function usePicturedInventory(activeInventory: readonly InventoryProduct[]): readonly InventoryProduct[] {
  // Setting state while rendering makes React render this component again at once, before its
  // children. The lengths are equal then, so it ends after one repetition.
  const [pictured, setPictured] = useState(activeInventory);
  if (pictured.length === activeInventory.length) return pictured;
  setPictured(activeInventory);
  return activeInventory;
}
