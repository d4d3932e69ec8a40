/*
 * Draws a scrolling list of codes over its surroundings, or nothing when there are none.
 * `describeSuggestion` first brings bare codes and product rows into one shape, so the list needs
 * no cases. A click gives `onChoose` the code alone, and the owner places the list through
 * `className`, inside a positioned parent.
 */
import { toText } from "../../core/rules/text";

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

interface CodeSuggestionsProps {
  suggestions: readonly CodeSuggestion[];
  onChoose: (code: string) => void;
  className: string;
}

/**
 * The rest is cut off in the order given. Nothing here ranks them, so the best have to come first.
 */
const MOST_SUGGESTIONS = 8;

/** Suggestions beside the field in which somebody types a code. */
export function CodeSuggestions({ suggestions, onChoose, className }: CodeSuggestionsProps) {
  if (!suggestions.length) return null;
  return (
    <ul
      className={`absolute inset-x-0 max-h-72 overflow-y-auto rounded-card border border-line bg-surface ${className}`}
    >
      {suggestions
        .slice(0, MOST_SUGGESTIONS)
        .map(describeSuggestion)
        .map(({ key, name, code, variantName, quantity }) => (
          <li key={key} className="border-line not-first:border-t">
            <button
              type="button"
              // Keeps the focus, and with it the phone's keyboard, in the field.
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => onChoose(code)}
              className="flex min-h-11 w-full items-center gap-3 px-3 py-2 text-left hover:bg-surface-2"
            >
              <span className="min-w-0 flex-1">
                <span className="block font-medium">{name}</span>
                <span className="block text-muted text-small">{variantName ? `${code} - ${variantName}` : code}</span>
              </span>
              {typeof quantity === "number" && <span className="tabular-nums">{quantity}</span>}
            </button>
          </li>
        ))}
    </ul>
  );
}

function describeSuggestion(suggestion: CodeSuggestion) {
  const row = typeof suggestion === "string" ? { code: suggestion } : suggestion;
  // `value` counts only where `code` is null or undefined; an empty `code` still wins.
  const code = toText(row.code ?? row.value);
  // Variants of one product can share its id, so the key joins product, variant and code. A bare
  // code leaves the first two parts empty.
  return {
    key: [row.product?.id ?? row.productId, row.variantName, code].join(),
    name: row.product?.name || row.productName || "Código encontrado",
    code,
    variantName: row.variantName,
    quantity: row.quantity,
  };
}
