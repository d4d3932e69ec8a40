import { chooseServiceMode, getPosService } from "../sale/posDerived";
import { usePosSale, usePosShell } from "../state/PosSaleProvider";
import { needsCashTurn } from "./cashTurns";

/** Whether this sale's money goes into a drawer that somebody answers for. */
export function useNeedsDrawer(): boolean {
  const settings = usePosShell((shell) => shell.settings);
  // A waiter who takes orders at the tables takes no money there. Without a menu there is nothing to order: all is charged.
  const isAtTables = usePosSale(
    ({ serviceMode }) =>
      settings.inventoryEnabled && getPosService(settings, chooseServiceMode(settings, serviceMode)).tableOrderAllowed,
  );
  return needsCashTurn(settings) && !isAtTables;
}
