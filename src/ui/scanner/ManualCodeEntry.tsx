import { type FormEvent, useState } from "react";
import { asArray, toText } from "../../core/rules/text";
import { QuorviSecondaryButton } from "../controls/QuorviButtons";
import { QuorviTextField } from "../controls/QuorviFields";

/** A product whose code fits what was typed, or the code alone. */
export type CodeSuggestion =
  | string
  | {
      product?: { id?: string; name?: string };
      productId?: string;
      productName?: string;
      code?: string;
      value?: string;
      variantName?: string;
      quantity?: number;
    };

export interface ManualCodeEntryProps {
  placeholder?: string;
  buttonLabel?: string;
  getSuggestions?: (text: string) => CodeSuggestion[];
  onCode: (code: string) => void;
}

const MOST_SUGGESTIONS = 8;

/** For codes that the camera can't read. */
export function ManualCodeEntry({
  placeholder = "Escribe el codigo si el escaner falla",
  buttonLabel = "Buscar codigo",
  getSuggestions,
  onCode,
}: ManualCodeEntryProps) {
  const [text, setText] = useState("");
  const suggestions = asArray(getSuggestions?.(text)).slice(0, MOST_SUGGESTIONS).map(describeSuggestion);

  const send = (code: string) => {
    if (!code.trim()) return;
    setText("");
    onCode(code.trim());
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    send(text);
  };
  return (
    <form onSubmit={submit} className="relative flex gap-2">
      {suggestions.length > 0 && (
        <ul className="absolute inset-x-0 bottom-full z-780 mb-2 max-h-72 overflow-y-auto rounded-card border border-line bg-surface">
          {suggestions.map(({ key, name, code, variantName, quantity }) => (
            <li key={key} className="border-line not-first:border-t">
              <button
                type="button"
                // Keeps the focus, and with it the phone's keyboard, in the field.
                onMouseDown={(event) => event.preventDefault()}
                onClick={() => send(code)}
                className="flex min-h-11 w-full items-center gap-3 px-3 py-2 text-left hover:bg-surface-2"
              >
                <span className="min-w-0 flex-1">
                  <span className="block truncate font-medium">{name}</span>
                  <span className="block truncate text-muted text-small">
                    {variantName ? `${code} - ${variantName}` : code}
                  </span>
                </span>
                {typeof quantity === "number" && <span className="tabular-nums">{quantity}</span>}
              </button>
            </li>
          ))}
        </ul>
      )}
      <QuorviTextField
        className="flex-1"
        inputClassName="text-ellipsis"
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

function describeSuggestion(suggestion: CodeSuggestion) {
  const row = typeof suggestion === "string" ? { code: suggestion } : suggestion;
  const code = toText(row.code ?? row.value);
  return {
    key: [row.product?.id ?? row.productId, row.variantName, code].join(),
    name: row.product?.name || row.productName || "Código encontrado",
    code,
    variantName: row.variantName,
    quantity: row.quantity,
  };
}
