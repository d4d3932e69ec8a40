import { ChevronDown } from "lucide-react";
import { useId, useState } from "react";
import { QuorviTextArea } from "../../../../ui/controls/QuorviFields";
import type { SectionProps } from "../../editorState";
import { hasMarkup, readDescriptionText } from "../descriptionText";

export function DescriptionSection({ form, change, title }: SectionProps & { title: string }) {
  const [isOpen, setIsOpen] = useState(false);
  const [text, setText] = useState(() => readDescriptionText(form.description));
  const [hadMarkup] = useState(() => hasMarkup(form.description));
  const contentId = useId();
  const edit = (typed: string) => {
    setText(typed);
    change({ description: typed });
  };
  return (
    <section aria-label="Característica / descripción" className="border-line border-t px-3 py-2 first:border-t-0">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={contentId}
        onClick={() => setIsOpen(!isOpen)}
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
        <QuorviTextArea
          aria-label={title}
          rows={5}
          autoCapitalize="sentences"
          value={text}
          onChange={({ target }) => edit(target.value)}
          hint={
            hadMarkup &&
            "Esta descripción tiene negrillas, listas o colores. Si la cambias aquí, se guarda solo el texto."
          }
        />
      </div>
    </section>
  );
}
