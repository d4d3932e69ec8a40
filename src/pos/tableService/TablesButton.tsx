/*
 * Draws the button that opens the table dialog in its manage view, where `useIsForTable` allows
 * it. It is tinted and carries a dot while the shell's settings report news.
 */
import { Armchair } from "lucide-react";
import { ToolButton } from "../cart/ToolButton";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { useIsForTable } from "../state/useIsForTable";
import { openTables } from "./openTableService";

/** Opens the tables, for people who take a restaurant's orders: what is ready, and who sits where. */
export function TablesButton() {
  const stores = usePosStores();
  const isShown = useIsForTable();
  const hasNews = usePosShell(({ settings }) => settings.haveTablesNews);
  const isBusy = usePosSale(({ isProcessing }) => isProcessing);
  // This return has to stay below the hooks: React needs the same hooks in the same order on every
  // render.
  if (!isShown) return null;
  return (
    <ToolButton
      icon={Armchair}
      disabled={isBusy}
      onClick={() => openTables(stores)}
      className={hasNews ? "bg-info-ground font-semibold" : ""}
    >
      <span className={`whitespace-nowrap ${hasNews ? "text-ink" : ""}`}>Mis mesas</span>
      {hasNews && <span role="img" aria-label="Hay novedades" className="size-3 shrink-0 rounded-full bg-info" />}
    </ToolButton>
  );
}
