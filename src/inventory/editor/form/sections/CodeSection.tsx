import { QuorviTextField } from "../../../../ui/controls/QuorviFields";
import type { SectionProps } from "../../editorState";

export function CodeSection({ form, change }: SectionProps) {
  return (
    <QuorviTextField
      label="Código producto"
      name="quorvi-product-barcode"
      autoComplete="off"
      autoCorrect="off"
      autoCapitalize="none"
      spellCheck={false}
      value={form.barcode}
      onChange={({ target }) => change({ barcode: target.value })}
      // A barcode reader ends with Enter, which would save a product that is half filled in.
      onKeyDown={(event) => event.key === "Enter" && event.preventDefault()}
    />
  );
}
