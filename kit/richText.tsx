/*
 * Passes one HTML string to an editor, a formatted view and an output that prints the markup
 * itself. Edits replace the shared state, and both the view and the output render again from it,
 * so what was typed, what is shown and what would be stored can be compared.
 */
import { useState } from "react";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { RichTextEditor } from "../src/ui/richText/RichTextEditor";
import { RichTextView } from "../src/ui/richText/RichTextView";
import { Labelled } from "./Labelled";
import { Section } from "./Section";

const DESCRIPTION = `<p>Tueste <strong>medio</strong>, con notas de <span style="color: #b45309">panela</span>.</p>
<ul class="quorvi-checklist"><li>Molido para prensa</li><li>Bolsa con válvula</li></ul>
<p>Receta: https://tienda.com/recetas/prensa</p>`;

export function RichTexts() {
  const [text, setText] = useState(DESCRIPTION);
  // Reaches the editor alone. Flipping it changes a prop and does not touch the text state here.
  const [hasTypography, setHasTypography] = useState(true);
  return (
    <Section title="Textos con formato">
      <QuorviSwitch
        label="Fuentes y tamaños"
        checked={hasTypography}
        onChange={({ target }) => setHasTypography(target.checked)}
      />
      <RichTextEditor value={text} onChange={setText} typographyTools={hasTypography} label="Texto con formato" />
      <RichTextView text={text} className="rounded-control bg-surface-2 p-3" />
      <Labelled text="Se guarda">
        <output className="text-muted text-small">{text}</output>
      </Labelled>
    </Section>
  );
}
