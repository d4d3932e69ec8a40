import { useKeyboardWedgeScanner } from "../../ui/scanner/useKeyboardWedgeScanner";
import { skipQuestions } from "../afterSale/skipQuestions";
import { letGo } from "../counterKeys";
import { whenIdle } from "../sale/whenIdle";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { UnknownCodeDialog } from "./UnknownCodeDialog";
import { useScannedCode } from "./useScannedCode";

/** Sells what a reader that is connected as a keyboard has read, and asks about the codes that no product has. */
export function CodeReader() {
  const inventoryEnabled = usePosShell(({ settings }) => settings.inventoryEnabled);
  const unknownCode = usePosSale(({ unknownCodes }) => unknownCodes[0]);
  const stores = usePosStores();
  const lookUp = useScannedCode();
  const sell = (code: string) =>
    whenIdle(stores.sale, () => {
      skipQuestions(stores);
      letGo();
      lookUp(code);
    });
  useKeyboardWedgeScanner(sell, inventoryEnabled);
  return unknownCode && <UnknownCodeDialog key={unknownCode} code={unknownCode} />;
}
