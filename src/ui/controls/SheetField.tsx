import type { LucideIcon } from "lucide-react";
import { type ReactNode, useState } from "react";
import { QuorviModal } from "../modal/QuorviModal";
import { useFieldMessage } from "./FieldFrame";
import { FIELD_STYLE } from "./fieldStyle";
import { nameWithValues } from "./nameWithValues";

/** Settings that every field with a sheet takes from its screen. */
export interface SheetFieldSettings {
  placeholder?: string;
  modalTitle?: string;
  className?: string;
  disabled?: boolean;
  /** A form isn't sent without a choice. */
  required?: boolean;
  /** A fault of the choice. It is shown once the form is sent. */
  fault?: string | false;
  backLayerId?: string;
  backLayerLabel?: string;
  /** The sheet's level. Above a modal with a level of its own it needs a higher one. */
  modalZIndex?: string;
}

interface SheetFieldProps extends SheetFieldSettings {
  id?: string;
  name?: string;
  title?: string;
  ariaLabel?: string;
  icon: LucideIcon;
  /** The value as a person reads it. Without one the placeholder shows. */
  text: string;
  /** Whether something is chosen, if the text doesn't tell: a choice can be empty, or not in the list yet. */
  isChosen?: boolean;
  /** The sheet's content. Its argument closes the sheet. */
  children: (close: () => void) => ReactNode;
}

/** Looks like a field, and opens a sheet to fill it. */
export function SheetField({
  placeholder,
  modalTitle,
  className = "",
  backLayerId,
  backLayerLabel,
  modalZIndex,
  text,
  isChosen = text !== "",
  required = false,
  fault = required && !isChosen && "Elige una opción.",
  ariaLabel,
  icon: Icon,
  children,
  ...button
}: SheetFieldProps) {
  const message = useFieldMessage();
  const [isOpen, setIsOpen] = useState(false);
  const close = () => setIsOpen(false);
  return (
    <>
      <button
        {...message}
        {...button}
        data-fault={fault || undefined}
        type="button"
        aria-label={nameWithValues(ariaLabel || modalTitle || "", text) || undefined}
        aria-haspopup="dialog"
        onClick={() => setIsOpen(true)}
        className={`flex items-center gap-2 text-left ${FIELD_STYLE} ${className}`}
      >
        <span className={`min-w-0 flex-1 truncate ${text ? "" : "text-muted"}`}>{text || placeholder}</span>
        <Icon size={16} aria-hidden className="shrink-0 text-muted" />
      </button>
      <QuorviModal
        isOpen={isOpen}
        onClose={close}
        title={modalTitle}
        maxWidth="sm:max-w-sm"
        backLayerId={backLayerId}
        backLayerLabel={backLayerLabel}
        backLayerPriority={980}
        zIndex={modalZIndex || undefined}
      >
        {children(close)}
      </QuorviModal>
    </>
  );
}
