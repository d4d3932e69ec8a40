import { ChefHat } from "lucide-react";
import { getRestaurantOrderEntryCopy } from "../../restaurant/orderEntryCopy";
import type { MenuEntry } from "../../ui/menu/MenuEntries";
import { usePosSale, usePosShell } from "../state/PosSaleProvider";
import { ListsMenu } from "./ListsMenu";

/** What the screen is being used for. A shop's own sale is the rule, and takes no line to say so. */
export function PosTopBar() {
  const { restaurantMode, sellerMode } = usePosShell(({ settings }) => settings);
  const { onOpenOrders } = usePosShell(({ actions }) => actions);
  const isTable = usePosSale(({ serviceMode }) => serviceMode === "table");
  if (!restaurantMode && !sellerMode) return null;
  const entries: MenuEntry[] =
    restaurantMode && !sellerMode ? [{ label: "Abrir operación", icon: ChefHat, open: onOpenOrders }] : [];
  return (
    <div
      data-quorvi-pos-topbar="true"
      className="flex min-h-14 items-center justify-between gap-3 border-line border-b bg-surface px-4 py-1.5"
    >
      <span
        data-quorvi-pos-session-chip="true"
        className="min-w-0 rounded-full bg-surface-2 px-3 py-1.5 font-medium text-small"
      >
        {restaurantMode ? getRestaurantOrderEntryCopy({ tableOrder: isTable, sellerMode }).session : "Vendedor"}
      </span>
      {entries.length > 0 && <ListsMenu label="Pedidos" entries={entries} />}
    </div>
  );
}
