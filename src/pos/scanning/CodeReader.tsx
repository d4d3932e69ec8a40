import { useKeyboardWedgeScanner } from "../../ui/scanner/useKeyboardWedgeScanner";
import { letGo } from "../counterKeys";
import { usePosSale, usePosShell } from "../state/PosSaleProvider";
import { UnknownCodeDialog } from "./UnknownCodeDialog";
import { useScannedCode } from "./useScannedCode";

/** Sells what a reader that is connected as a keyboard has read, and asks about the codes that no product has. */
export function CodeReader() {
  const inventoryEnabled = usePosShell(({ settings }) => settings.inventoryEnabled);
  const unknownCode = usePosSale((state) => state.unknownCode);
  const lookUp = useScannedCode();
  const sell = (code: string) => {
    letGo();
    lookUp(code);
  };
  useKeyboardWedgeScanner(sell, inventoryEnabled);
  return unknownCode && <UnknownCodeDialog key={unknownCode} code={unknownCode} />;
}
