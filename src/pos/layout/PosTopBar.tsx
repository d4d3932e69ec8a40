import { getRestaurantOrderEntryCopy } from "../../restaurant/orderEntryCopy";
import { usePosSale, usePosShell } from "../state/PosSaleProvider";
import { ListsMenu } from "./ListsMenu";
import { useListEntries } from "./useListEntries";

/** What the screen is being used for, and the lists that the cashier works from. */
export function PosTopBar() {
  const { restaurantMode, sellerMode } = usePosShell(({ settings }) => settings);
  const isTable = usePosSale(({ serviceMode }) => serviceMode === "table");
  const { entries, pendingCount } = useListEntries();
  // A shop's own sale is the rule, and takes no line to say so.
  const hasSession = restaurantMode || sellerMode;
  if (!hasSession && entries.length === 0) return null;
  return (
    <div
      data-quorvi-pos-topbar="true"
      className="flex min-h-14 items-center justify-between gap-3 border-line border-b bg-surface px-4 py-1.5"
    >
      {hasSession && (
        <span
          data-quorvi-pos-session-chip="true"
          className="min-w-0 rounded-full bg-surface-2 px-3 py-1.5 font-medium text-small"
        >
          {restaurantMode ? getRestaurantOrderEntryCopy({ tableOrder: isTable, sellerMode }).session : "Vendedor"}
        </span>
      )}
      {entries.length > 0 && (
        <ListsMenu label={restaurantMode ? "Pedidos" : "Listas"} entries={entries} pendingCount={pendingCount} />
      )}
    </div>
  );
}
