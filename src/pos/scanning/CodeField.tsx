import { ScanBarcode } from "lucide-react";
import { type FormEvent, memo, useDeferredValue, useMemo, useState } from "react";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { CodeSuggestions } from "../../ui/scanner/CodeSuggestions";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";
import { findCodeSuggestions } from "./productCodes";
import { useScannedCode } from "./useScannedCode";

/** A field beside the search for a code that is typed, or read by the camera. */
export const CodeField = memo(function CodeField() {
  const { sale } = usePosStores();
  const lookUp = useScannedCode({ isTyped: true });
  const inventory = usePosShell(({ data }) => data.activeInventory);
  const [typed, setTyped] = useState("");
  // The letter shows before the inventory is searched.
  const wanted = useDeferredValue(typed);
  const suggestions = useMemo(() => findCodeSuggestions(inventory, wanted), [inventory, wanted]);

  const send = (code: string) => {
    if (!code.trim()) return;
    setTyped("");
    lookUp(code);
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    send(typed);
  };
  return (
    <form onSubmit={submit} className="relative min-w-0 @max-lg:flex-1 @lg:w-40 @xl:w-52">
      <button
        type="button"
        aria-label="Escanear con la cámara"
        onClick={() => sale.setState({ dialog: "scanner" })}
        className="absolute top-0 left-0 grid size-11 place-items-center text-muted hover:text-ink"
      >
        <ScanBarcode size={18} strokeWidth={1.8} aria-hidden />
      </button>
      <input
        type="search"
        aria-label="Código"
        placeholder="Código..."
        autoComplete="off"
        autoCapitalize="none"
        spellCheck={false}
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
        className={`pl-11 [&::-webkit-search-cancel-button]:hidden ${FIELD_STYLE}`}
      />
      <CodeSuggestions suggestions={suggestions} onChoose={send} className="top-full z-20 mt-1 min-w-64 shadow-lg" />
    </form>
  );
});
