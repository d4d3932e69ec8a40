/*
 * Edits a list of allergens as one comma-separated text. Each keystroke is passed on as a clean
 * list, while the raw text is kept beside it until the field is left.
 */
import { type ComponentProps, useState } from "react";
import { hasSameContent } from "../../../core/rules/fingerprint";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";

const MOST_ALLERGENS = 20;

/**
 * Blanks and repeats go before the cut, so they use up no place: "gluten, , maní, gluten" gives
 * gluten and maní.
 */
function readAllergens(typed: string): string[] {
  const allergens = typed.split(",").map((allergen) => allergen.trim());
  return [...new Set(allergens)].filter(Boolean).slice(0, MOST_ALLERGENS);
}

interface AllergensFieldProps extends Omit<ComponentProps<typeof QuorviTextField>, "value" | "onChange"> {
  value: readonly string[];
  onChange: (allergens: string[]) => void;
}

/** Several in one text. While it is edited it stays as typed: after a comma another one can follow. */
export function AllergensField({ value, onChange, ...field }: AllergensFieldProps) {
  const [typed, setTyped] = useState<string>();
  // Typed text is shown only while it still reads as the value. If the list changes from
  // elsewhere, the new list replaces it.
  const isCurrent = typed !== undefined && hasSameContent(readAllergens(typed), value);
  return (
    <QuorviTextField
      label="Alérgenos (separados por coma)"
      placeholder="Ej. gluten, maní, lácteos"
      maxLength={300}
      {...field}
      value={isCurrent ? typed : value.join(", ")}
      onChange={({ target }) => {
        setTyped(target.value);
        onChange(readAllergens(target.value));
      }}
      onBlur={() => setTyped(undefined)}
    />
  );
}
