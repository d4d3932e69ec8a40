import type { ChangeEvent } from "react";
import { capitalizeWords } from "../../../../core/rules/text";
import { QuorviTextField } from "../../../../ui/controls/QuorviFields";
import { isCoarsePointerEnvironment } from "../../../../ui/gestures/longPressInput";
import type { SectionProps } from "../../editorState";

interface NameSectionProps extends SectionProps {
  label: string;
  isNew: boolean;
}

export function NameSection({ form, change, label, isNew }: NameSectionProps) {
  return (
    <QuorviTextField
      label={label}
      name="quorvi-product-name"
      required
      // On a phone its keyboard would cover the rest.
      autoFocus={isNew && !isCoarsePointerEnvironment()}
      autoComplete="off"
      autoCorrect="off"
      autoCapitalize="words"
      spellCheck={false}
      value={form.name}
      onChange={(event) => change({ name: capitalizeTyped(event) })}
    />
  );
}

/** The field gets its capitals at once: React would write them later, and send the caret to the end of the name. */
function capitalizeTyped({ target }: ChangeEvent<HTMLInputElement>): string {
  const name = capitalizeWords(target.value);
  if (name !== target.value) {
    const caret = target.selectionStart;
    target.value = name;
    target.setSelectionRange(caret, caret);
  }
  return name;
}
