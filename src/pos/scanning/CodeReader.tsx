import { useKeyboardWedgeScanner } from "../../ui/scanner/useKeyboardWedgeScanner";
import { usePosSale, usePosShell } from "../state/PosSaleProvider";
import { UnknownCodeDialog } from "./UnknownCodeDialog";
import { useScannedCode } from "./useScannedCode";

/** Listens to a reader that is connected as a keyboard, and asks about the codes that no product has. */
export function CodeReader() {
  const inventoryEnabled = usePosShell(({ settings }) => settings.inventoryEnabled);
  const isCameraOpen = usePosSale(({ dialog }) => dialog === "scanner");
  const unknownCode = usePosSale((state) => state.unknownCode);
  useKeyboardWedgeScanner(useScannedCode(), inventoryEnabled && !isCameraOpen);
  return unknownCode && <UnknownCodeDialog key={unknownCode} code={unknownCode} />;
}
