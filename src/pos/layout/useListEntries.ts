import { ChefHat } from "lucide-react";
import type { MenuEntry } from "../../ui/menu/MenuEntries";
import { usePosShell } from "../state/PosSaleProvider";

interface Lists {
  entries: MenuEntry[];
  /** Of all lists together: what waits for somebody. */
  pendingCount: number;
}

/** The lists that a cashier works from, in the order of the menu. Each opens a dialog of the sale. */
export function useListEntries(): Lists {
  const { restaurantMode, sellerMode } = usePosShell(({ settings }) => settings);
  const { onOpenOrders } = usePosShell(({ actions }) => actions);
  if (restaurantMode && !sellerMode) {
    return { entries: [{ label: "Abrir operación", icon: ChefHat, open: onOpenOrders }], pendingCount: 0 };
  }
  return { entries: [], pendingCount: 0 };
}
