import { type KeyboardEvent, useState } from "react";
import { toSafeHttpUrl } from "../../core/rules/safeAddresses";
import { QuorviSecondaryButton } from "../controls/QuorviButtons";
import { QuorviTextField } from "../controls/QuorviFields";

interface LinkFormProps {
  /** The selected text. */
  initialText: string;
  onInsert: (text: string, address: string) => void;
  onCancel: () => void;
}

const FIELD_WIDTH = "max-sm:col-span-2";

/** This isn't a form element: the editor often stands in one, which Enter must not send. */
export function LinkForm({ initialText, onInsert, onCancel }: LinkFormProps) {
  const [text, setText] = useState(initialText);
  const [address, setAddress] = useState("");
  const [isRefused, setIsRefused] = useState(false);
  const insert = () => {
    const url = toSafeHttpUrl(completeAddress(address));
    setIsRefused(!url);
    if (url && text.trim()) onInsert(text.trim(), url);
  };
  const handleKey = (event: KeyboardEvent) => {
    // On a button, Enter presses that button.
    const isInField = event.target instanceof HTMLInputElement;
    const act = event.key === "Escape" ? onCancel : event.key === "Enter" && isInField && insert;
    if (!act) return;
    event.preventDefault();
    act();
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to what stands in it
    <div className="grid grid-cols-2 gap-2 rounded-control bg-surface-2 p-2" onKeyDown={handleKey}>
      <QuorviTextField
        className={FIELD_WIDTH}
        name="quorvi-description-link-text"
        aria-label="Texto visible"
        placeholder="Texto visible"
        autoCorrect="off"
        spellCheck={false}
        autoCapitalize="sentences"
        autoFocus={!initialText}
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <QuorviTextField
        className={FIELD_WIDTH}
        name="quorvi-description-link-url"
        aria-label="Dirección del enlace"
        placeholder="https://..."
        inputMode="url"
        autoCorrect="off"
        spellCheck={false}
        autoCapitalize="none"
        autoComplete="off"
        autoFocus={Boolean(initialText)}
        value={address}
        onChange={({ target }) => setAddress(target.value)}
        error={isRefused && "Escribe una dirección web, como tienda.com."}
      />
      <QuorviSecondaryButton onClick={onCancel}>Cancelar</QuorviSecondaryButton>
      {/* What is written in the editor has a main button of its own, which saves it. */}
      <QuorviSecondaryButton onClick={insert}>Insertar</QuorviSecondaryButton>
    </div>
  );
}

/** People leave out how an address begins. */
function completeAddress(typed: string): string {
  const address = typed.trim();
  return /^[^\s/?#:@]+\.\p{L}{2,}([/?#:]|$)/u.test(address) ? `https://${address}` : address;
}
