import { ChefHat, History, Hourglass, Inbox, Save, Send, ShoppingBag } from "lucide-react";
import type { MenuEntry } from "../../ui/menu/MenuEntries";
import { listOwnDiscountRequests } from "../cart/discounts/discountRequest";
import { useTodayTransactions } from "../history/useTodayTransactions";
import { useInboxRows } from "../inbox/useInboxRows";
import { mayApproveDiscounts } from "../sale/posDerived";
import type { PosDialog } from "../sale/posSaleState";
import { listReceivedCarts, listSavedCarts, listSentCarts } from "../savedCarts/savedCartLists";
import { useSavedCarts } from "../savedCarts/useSavedCarts";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";

interface Lists {
  entries: MenuEntry[];
  /** How many things wait for somebody in all lists together. */
  pendingCount: number;
}

/** The lists that a cashier works from, in the order of the menu. Each opens a dialog of the sale. */
export function useListEntries(): Lists {
  const { sale } = usePosStores();
  const settings = usePosShell((shell) => shell.settings);
  const { restaurantMode, sellerMode, inventoryEnabled, canOpenOrders, selectedProfile } = settings;
  const { onOpenOrders } = usePosShell(({ actions }) => actions);
  const todayCount = useTodayTransactions().length;
  const discountRequests = usePosShell(({ data }) => data.discountRequests);
  const requestCount = listOwnDiscountRequests(discountRequests, selectedProfile).length;
  const savedCount = useSavedCarts(listSavedCarts).length;
  const sentCount = useSavedCarts(listSentCarts).length;
  const receivedCount = useSavedCarts(listReceivedCarts).length;
  const buyersCount = useInboxRows().length;
  // Since somebody last asked the cloud for saved carts, others have sent new ones.
  const open = (dialog: PosDialog) => () => sale.setState({ dialog, hasReadCloudCarts: false });

  const operation: MenuEntry[] = canOpenOrders ? [{ label: "Abrir operación", icon: ChefHat, open: onOpenOrders }] : [];
  const sent: MenuEntry = { label: "Enviados a caja", icon: Send, count: sentCount, open: open("saved-carts") };
  const drafts: MenuEntry = {
    label: "Borradores del pedido",
    icon: Save,
    count: sellerMode ? sentCount : savedCount,
    open: open("saved-carts"),
  };
  const buyers: MenuEntry = {
    label: "Pedidos por catálogo y formulario",
    icon: ShoppingBag,
    count: buyersCount,
    open: open("catalog-orders"),
  };
  const received: MenuEntry = {
    label: "Pedidos por asesor",
    icon: Inbox,
    count: receivedCount,
    open: open("received-carts"),
  };
  const saved: MenuEntry = { label: "Pedidos guardados", icon: Save, count: savedCount, open: open("saved-carts") };

  const today: MenuEntry = {
    label: restaurantMode ? "Cobros directos de hoy y ayer" : "Transacciones de hoy",
    icon: History,
    count: todayCount,
    open: open("today-transactions"),
  };
  const approvals: MenuEntry = {
    label: restaurantMode ? "Autorizaciones pendientes" : "Ventas en espera de aprobación",
    icon: Hourglass,
    count: requestCount,
    open: open("pending-approvals"),
  };
  // People who approve discounts themselves ask nobody.
  const [asked, askedCount] = sellerMode || mayApproveDiscounts(settings) ? [[], 0] : [[approvals], requestCount];

  const inbox = buyersCount > 0 ? [buyers] : [];
  // Sales that are typed in one line have no cart to put aside. The catalog goes on taking orders all the same.
  if (restaurantMode) {
    // Guests' orders are in the kitchen. This inbox has their forms, and the orders that somebody has to look at first.
    const own = inventoryEnabled ? [drafts] : [];
    const entries = sellerMode ? own : [...operation, ...inbox, today, ...own, ...asked];
    return { entries, pendingCount: sellerMode ? askedCount : buyersCount + askedCount };
  }
  if (!inventoryEnabled) {
    if (sellerMode) return { entries: [], pendingCount: askedCount };
    return { entries: [today, ...inbox, ...asked], pendingCount: buyersCount + askedCount };
  }
  if (sellerMode) return { entries: [sent], pendingCount: sentCount };
  return {
    entries: [today, buyers, received, saved, ...asked],
    pendingCount: buyersCount + receivedCount + askedCount,
  };
}
