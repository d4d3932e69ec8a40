import { type ClipboardEvent, type KeyboardEvent, useRef } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { ACCESS_CODE_LENGTH, normalizeAccessCode, splitAccessCode } from "../access/accessCode";

interface AccessCodeFieldsProps {
  code: string;
  onChange: (code: string) => void;
}

/**
 * After a paste, some keyboards report another change of one field alone within this time. It must not shorten the
 * code.
 */
const PASTE_ECHO_MS = 700;

const FIELD =
  "h-14 min-w-0 bg-transparent text-center font-semibold text-title uppercase tracking-[0.2em] placeholder:text-muted/50 focus:outline-none";

/** Whether a single character was typed into a full field, as fast typists do. A longer text was pasted as a whole. */
const isTypedOn = (value: string, before: string) => value.length === before.length + 1 && value.startsWith(before);

/** Two fields that fill like one: typing flows on into the second, and a paste anywhere fills both. */
export function AccessCodeFields({ code, onChange }: AccessCodeFieldsProps) {
  const { translate } = useQuorviLanguage();
  const firstField = useRef<HTMLInputElement>(null);
  const secondField = useRef<HTMLInputElement>(null);
  const lastPaste = useRef({ code: "", at: 0 });
  const { first, second } = splitAccessCode(code);

  /** Waits for the present event to end: otherwise the browser would take the focus back. */
  const focus = (field: typeof firstField) => void setTimeout(() => field.current?.focus());

  const isPasteEcho = (value: string) => {
    const { code: pasted, at } = lastPaste.current;
    if (pasted.length < ACCESS_CODE_LENGTH) return false;
    if (Date.now() - at <= PASTE_ECHO_MS) return value.length < ACCESS_CODE_LENGTH;
    lastPaste.current = { code: "", at: 0 };
    return false;
  };

  const changeFirst = (text: string) => {
    const value = normalizeAccessCode(text);
    if (isPasteEcho(value)) {
      focus(secondField);
      return;
    }
    const isWholeCode = value.length > 4 && !isTypedOn(value, first);
    onChange(isWholeCode ? value : normalizeAccessCode(value.slice(0, 4) + second + value.slice(4)));
    if (value.length >= 4) focus(secondField);
  };

  const changeSecond = (text: string) => {
    const value = normalizeAccessCode(text);
    if (isPasteEcho(value)) {
      focus(secondField);
      return;
    }
    const isWholeCode = value.length > 2 && !isTypedOn(value, second);
    onChange(isWholeCode ? value : normalizeAccessCode(first + value));
    if (value.length > 2) focus(secondField);
  };

  const stepBack = ({ key }: KeyboardEvent) => {
    if (key === "Backspace" && !second) focus(firstField);
  };

  const paste = (event: ClipboardEvent) => {
    const pasted = normalizeAccessCode(event.clipboardData.getData("text") || event.clipboardData.getData("Text"));
    if (!pasted) return;
    event.preventDefault();
    event.stopPropagation();
    lastPaste.current = { code: pasted, at: Date.now() };
    onChange(pasted);
    focus(pasted.length >= 4 ? secondField : firstField);
  };

  return (
    <div
      onPaste={paste}
      className="flex items-center justify-center rounded-control border border-line bg-surface px-4 focus-within:border-ink focus-within:outline-2 focus-within:outline-ink"
    >
      <input
        ref={firstField}
        // biome-ignore lint/a11y/noAutofocus: the dialog opens to have this typed
        autoFocus
        value={first}
        onChange={({ target }) => changeFirst(target.value)}
        placeholder="K7M9"
        aria-label={translate("Primer bloque del código", "First code block")}
        autoCapitalize="characters"
        autoComplete="off"
        spellCheck={false}
        className={`w-32 ${FIELD}`}
      />
      <span aria-hidden className="text-muted">
        –
      </span>
      <input
        ref={secondField}
        value={second}
        onChange={({ target }) => changeSecond(target.value)}
        onKeyDown={stepBack}
        placeholder="Q2"
        aria-label={translate("Segundo bloque del código", "Second code block")}
        autoCapitalize="characters"
        autoComplete="off"
        spellCheck={false}
        className={`w-20 ${FIELD}`}
      />
    </div>
  );
}
