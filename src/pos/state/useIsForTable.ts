import { getPosService } from "../sale/posDerived";
import { usePosSale, usePosShell } from "./PosSaleProvider";

/** Whether what is in a restaurant's cart goes to a table, which pays later. */
export function useIsForTable(): boolean {
  const settings = usePosShell((shell) => shell.settings);
  return usePosSale(({ serviceMode }) => getPosService(settings, serviceMode).tableOrderAllowed);
}
