import { LockKeyhole } from "lucide-react";
import { formatMoney } from "../../core/rules/money";
import { getTurnCash } from "../../finance/drawer/turnCash";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";
import { findOpenTurn } from "./cashTurns";
import { openClosingDialog } from "./closeCashTurn";
import { useNeedsDrawer } from "./useNeedsDrawer";

/** The way out of the open turn, and what its drawer should hold. */
export function DrawerControls() {
  const stores = usePosStores();
  const { restaurantMode, isOnline } = usePosShell(({ settings }) => settings);
  const needsDrawer = useNeedsDrawer();
  const expectedCash = usePosShell((shell) => {
    const turn = findOpenTurn(shell);
    return turn && getTurnCash(turn, shell.data).expectedCash;
  });
  if (!needsDrawer || expectedCash === undefined) return null;
  return (
    <>
      <button
        type="button"
        title="Cerrar Caja"
        aria-disabled={!isOnline}
        data-quorvi-pos-top-control="true"
        onClick={() => openClosingDialog(stores)}
        className="grid min-h-11 w-8 shrink-0 place-items-center rounded-control border border-bad bg-bad-ground text-bad hover:border-ink aria-disabled:cursor-not-allowed aria-disabled:opacity-50 xl:w-11"
      >
        <LockKeyhole size={18} aria-hidden />
        <span className="sr-only">Cerrar Caja</span>
      </button>
      <span
        data-quorvi-pos-top-control="true"
        className="flex min-h-11 flex-1 flex-wrap content-center items-center justify-center gap-x-1 rounded-control bg-good-ground px-1 text-center text-good text-small leading-tight xl:flex-initial xl:px-3"
      >
        <span data-quorvi-pos-top-control-label="true">{restaurantMode ? "Efectivo esperado" : "Saldo actual"}:</span>
        <strong className="tabular-nums">{formatMoney(expectedCash)}</strong>
      </span>
    </>
  );
}
