import { ChevronDown } from "lucide-react";
import { type ComponentType, useId, useState } from "react";
import { QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { QuorviLoadingSpinner } from "../../../../ui/controls/QuorviLoadingSpinner";
import type { RichTextEditorProps } from "../../../../ui/richText/RichTextEditor";
import { drawnFor, type FieldProps } from "../drawnFor";

const FIELDS = ["description"] as const;

interface DescriptionSectionProps extends FieldProps<typeof FIELDS> {
  title: string;
}

export const DescriptionSection = drawnFor(FIELDS, function DescriptionSection(props: DescriptionSectionProps) {
  const { form, change, title } = props;
  const [isOpen, setIsOpen] = useState(false);
  const { Editor, hasFailed, load } = useRichTextEditor();
  const contentId = useId();
  const toggle = () => {
    setIsOpen(!isOpen);
    if (!Editor) load();
  };
  return (
    <section aria-label="Característica / descripción" className="border-line border-t px-3 py-2 first:border-t-0">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={contentId}
        onClick={toggle}
        className="flex min-h-11 w-full items-center justify-between gap-3 text-left font-medium"
      >
        {title}
        <ChevronDown
          size={18}
          aria-hidden
          className={`shrink-0 text-muted transition-transform ${isOpen ? "rotate-180" : ""}`}
        />
      </button>
      <div id={contentId} hidden={!isOpen} className="pt-2 pb-1">
        {Editor && (
          <Editor label={title} value={form.description} onChange={(description) => change({ description })} />
        )}
        {!Editor && !hasFailed && <QuorviLoadingSpinner size={28} className="mx-auto my-4" />}
        {hasFailed && (
          <div role="alert" className="flex flex-wrap items-center justify-between gap-2">
            No se pudo abrir el editor. Revisa la conexión.
            <QuorviSecondaryButton onClick={load}>Reintentar</QuorviSecondaryButton>
          </div>
        )}
      </div>
    </section>
  );
});

/**
 * Loads the text editor when it is opened, because few products need it. If that fails, the rest of the form still
 * works.
 */
function useRichTextEditor() {
  const [Editor, setEditor] = useState<ComponentType<RichTextEditorProps>>();
  const [hasFailed, setHasFailed] = useState(false);
  const load = async () => {
    setHasFailed(false);
    try {
      const { RichTextEditor } = await import("../../../../ui/richText/RichTextEditor");
      setEditor(() => RichTextEditor);
    } catch {
      setHasFailed(true);
    }
  };
  return { Editor, hasFailed, load };
}
