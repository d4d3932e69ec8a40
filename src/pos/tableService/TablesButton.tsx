import { Armchair } from "lucide-react";
import { ToolButton } from "../cart/ToolButton";
import { usePosSale, usePosStores } from "../state/PosSaleProvider";
import { useIsForTable } from "../state/useIsForTable";
import { openTables } from "./openTableService";

/** For whoever takes a restaurant's orders: what is ready, who sits where. */
export function TablesButton() {
  const stores = usePosStores();
  const isShown = useIsForTable();
  const isBusy = usePosSale(({ isProcessing }) => isProcessing);
  if (!isShown) return null;
  return (
    <ToolButton icon={Armchair} disabled={isBusy} onClick={() => openTables(stores)}>
      <span className="whitespace-nowrap">Mis mesas</span>
    </ToolButton>
  );
}
