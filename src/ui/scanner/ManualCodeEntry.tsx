/*
 * Takes a code from the keyboard or from a suggestion, and both end in `send`. The mark on the
 * form tells the keyboard reader to leave its keys alone: a connected reader types into this
 * field, and its Enter submits the form. Suggestions are asked for at each render, even for an
 * empty text.
 */
import { type FormEvent, useState } from "react";
import { asArray } from "../../core/rules/text";
import { QuorviSecondaryButton } from "../controls/QuorviButtons";
import { QuorviTextField } from "../controls/QuorviFields";
import { type CodeSuggestion, CodeSuggestions } from "./CodeSuggestions";

interface ManualCodeEntryProps {
  placeholder?: string;
  buttonLabel?: string;
  getSuggestions?: (text: string) => CodeSuggestion[];
  onCode: (code: string) => void;
}

/** A field for codes that the camera can't read. */
export function ManualCodeEntry({
  placeholder = "Escribe el codigo si el escaner falla",
  buttonLabel = "Buscar codigo",
  getSuggestions,
  onCode,
}: ManualCodeEntryProps) {
  const [text, setText] = useState("");
  const send = (code: string) => {
    // Blanks alone send nothing and stay in the field, which keeps the promise that owners never
    // get an empty code.
    if (!code.trim()) return;
    setText("");
    onCode(code.trim());
  };
  const submit = (event: FormEvent) => {
    // Without this the browser would load the page anew.
    event.preventDefault();
    send(text);
  };
  return (
    <form onSubmit={submit} data-quorvi-code-field="true" className="relative flex gap-2">
      <CodeSuggestions
        suggestions={asArray(getSuggestions?.(text))}
        onChoose={send}
        className="bottom-full z-780 mb-2"
      />
      <QuorviTextField
        className="flex-1"
        aria-label={placeholder}
        placeholder={placeholder}
        value={text}
        onChange={(event) => setText(event.target.value)}
        autoComplete="off"
        autoCapitalize="off"
        spellCheck={false}
      />
      <QuorviSecondaryButton type="submit">{buttonLabel}</QuorviSecondaryButton>
    </form>
  );
}
