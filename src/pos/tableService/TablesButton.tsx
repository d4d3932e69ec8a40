import { Armchair } from "lucide-react";
import { ToolButton } from "../cart/ToolButton";
import { getPosService } from "../sale/posDerived";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { openTables } from "./openTableService";

/** For whoever takes a restaurant's orders: what is ready, who sits where. */
export function TablesButton() {
  const stores = usePosStores();
  const settings = usePosShell((shell) => shell.settings);
  const isShown = usePosSale(({ serviceMode }) => getPosService(settings, serviceMode).tableOrderAllowed);
  const isBusy = usePosSale(({ isProcessing }) => isProcessing);
  if (!isShown) return null;
  return (
    <ToolButton icon={Armchair} disabled={isBusy} onClick={() => openTables(stores)}>
      <span className="whitespace-nowrap">Mis mesas</span>
    </ToolButton>
  );
}
