import { useKeyboardWedgeScanner } from "../../ui/scanner/useKeyboardWedgeScanner";
import { useUndoScan } from "../../ui/scanner/useUndoScan";
import { usePosSale, usePosShell } from "../state/PosSaleProvider";
import { UnknownCodeDialog } from "./UnknownCodeDialog";
import { useScannedCode } from "./useScannedCode";

/** Listens to a reader that is connected as a keyboard, and asks about the codes that no product has. */
export function CodeReader() {
  const inventoryEnabled = usePosShell(({ settings }) => settings.inventoryEnabled);
  const isCameraOpen = usePosSale(({ dialog }) => dialog === "scanner");
  const unknownCode = usePosSale((state) => state.unknownCode);
  const isListening = inventoryEnabled && !isCameraOpen;
  // First, as the code may lead to a dialog over the one that it was typed into.
  useUndoScan(readFormField, putBack, isListening);
  useKeyboardWedgeScanner(useScannedCode(), isListening);
  return unknownCode && <UnknownCodeDialog key={unknownCode} code={unknownCode} />;
}

type FormField = HTMLInputElement | HTMLTextAreaElement;

/** A weight, a price or a customer's document, which the digits of a code would change. Other fields look after themselves. */
function readFormField(): { field: FormField; text: string } | undefined {
  const field = document.activeElement;
  const isText = field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;
  return isText && field.closest(FORMS) ? { field, text: field.value } : undefined;
}

const FORMS = "[data-quorvi-modal-backdrop], [data-quorvi-pos-customer-create-scroll]";

/** As if it was typed: the form has to hear of it. */
function putBack(typed: ReturnType<typeof readFormField>): void {
  if (!typed?.field.isConnected || typed.field.value === typed.text) return;
  const { field, text } = typed;
  Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), "value")?.set?.call(field, text);
  field.dispatchEvent(new Event("input", { bubbles: true }));
}
