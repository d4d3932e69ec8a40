import { chooseServiceMode, getPosService } from "../sale/posDerived";
import { usePosSale, usePosShell } from "../state/PosSaleProvider";
import { needsCashTurn } from "./cashTurns";

/** Whether this sale's money goes into a drawer that somebody answers for. */
export function useNeedsDrawer(): boolean {
  const settings = usePosShell((shell) => shell.settings);
  // A waiter who takes orders at the tables takes no money there.
  const isAtTables = usePosSale(
    ({ serviceMode }) => getPosService(settings, chooseServiceMode(settings, serviceMode)).tableOrderAllowed,
  );
  return needsCashTurn(settings) && !isAtTables;
}
