import { ChefHat, Inbox, Save, Send } from "lucide-react";
import type { MenuEntry } from "../../ui/menu/MenuEntries";
import type { PosDialog } from "../sale/posSaleState";
import { listReceivedCarts, listSavedCarts, listSentCarts } from "../savedCarts/savedCartLists";
import { useSavedCarts } from "../savedCarts/useSavedCarts";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";

interface Lists {
  entries: MenuEntry[];
  /** Of all lists together: what waits for somebody. */
  pendingCount: number;
}

/** The lists that a cashier works from, in the order of the menu. Each opens a dialog of the sale. */
export function useListEntries(): Lists {
  const { sale } = usePosStores();
  const { restaurantMode, sellerMode, inventoryEnabled } = usePosShell(({ settings }) => settings);
  const { onOpenOrders } = usePosShell(({ actions }) => actions);
  const savedCount = useSavedCarts(listSavedCarts).length;
  const sentCount = useSavedCarts(listSentCarts).length;
  const receivedCount = useSavedCarts(listReceivedCarts).length;
  const open = (dialog: PosDialog) => () => sale.setState({ dialog });

  const operation: MenuEntry = { label: "Abrir operación", icon: ChefHat, open: onOpenOrders };
  const sent: MenuEntry = { label: "Enviados a caja", icon: Send, count: sentCount, open: open("saved-carts") };
  const drafts: MenuEntry = {
    label: "Borradores del pedido",
    icon: Save,
    count: sellerMode ? sentCount : savedCount,
    open: open("saved-carts"),
  };
  const received: MenuEntry = {
    label: "Pedidos por asesor",
    icon: Inbox,
    count: receivedCount,
    open: open("received-carts"),
  };
  const saved: MenuEntry = { label: "Pedidos guardados", icon: Save, count: savedCount, open: open("saved-carts") };

  if (restaurantMode) return { entries: sellerMode ? [drafts] : [operation, drafts], pendingCount: 0 };
  // Sales that are typed in one line have no cart to put aside.
  if (!inventoryEnabled) return { entries: [], pendingCount: 0 };
  if (sellerMode) return { entries: [sent], pendingCount: sentCount };
  return { entries: [received, saved], pendingCount: receivedCount };
}
