import { chooseServiceMode, getPosService } from "../sale/posDerived";
import { usePosSale, usePosShell } from "../state/PosSaleProvider";
import { findOpenTurn, needsCashTurn } from "./cashTurns";
import { getTurnCash } from "./turnCash";

/** Whether this sale's money goes into a drawer that somebody answers for, and what that holds while its turn is open. */
export function useDrawer(): { isNeeded: boolean; expectedCash: number | undefined } {
  const settings = usePosShell((shell) => shell.settings);
  // A waiter who takes orders at the tables takes no money there.
  const isAtTables = usePosSale(
    ({ serviceMode }) => getPosService(settings, chooseServiceMode(settings, serviceMode)).tableOrderAllowed,
  );
  const expectedCash = usePosShell((shell) => {
    const turn = findOpenTurn(shell);
    return turn && getTurnCash(turn, shell.data.storeSales).expectedCash;
  });
  return { isNeeded: needsCashTurn(settings) && !isAtTables, expectedCash };
}
