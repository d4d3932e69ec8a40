import { QuorviTextField } from "../../../../ui/controls/QuorviFields";
import { isCoarsePointerEnvironment } from "../../../../ui/gestures/longPressInput";
import type { SectionProps } from "../../editorState";
import { capitalizeTyped } from "../capitalizeTyped";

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
      // On a phone, the keyboard would cover the rest of the form.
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
