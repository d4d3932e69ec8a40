/*
 * Shows the file that was chosen, with its size and a button that takes it away again.
 */
import { FileArchive, FileText, X } from "lucide-react";

interface ChosenFileProps {
  file: File;
  canRemove: boolean;
  onRemove: () => void;
}

/** Takes the keyboard's focus, because the button that had it has disappeared. */
const takeFocus = (element: HTMLElement | null) => element?.focus({ preventScroll: true });

/**
 * React calls a ref function again whenever its identity changes. Since takeFocus is defined
 * outside the component, the focus moves here when the row appears and not at every render.
 */
export function ChosenFile({ file, canRemove, onRemove }: ChosenFileProps) {
  const Icon = file.name.toLowerCase().endsWith(".zip") ? FileArchive : FileText;
  return (
    <div ref={takeFocus} tabIndex={-1} className="flex items-center gap-3 outline-none">
      <Icon size={21} aria-hidden className="shrink-0 text-muted" />
      <div className="min-w-0 flex-1">
        <p className="wrap-anywhere font-medium">{file.name}</p>
        <p className="text-muted text-small tabular-nums">{formatInvoiceFileSize(file.size)}</p>
      </div>
      <button
        type="button"
        aria-label="Quitar archivo"
        disabled={!canRemove}
        onClick={onRemove}
        className="grid size-11 shrink-0 place-items-center rounded-control text-muted enabled:hover:text-ink disabled:opacity-50"
      >
        <X size={18} aria-hidden />
      </button>
    </div>
  );
}

const KIB = 1_024;

/**
 * Divides by 1,024 for each step, so 1,536 bytes read "1.5 KB". The unit is chosen before
 * rounding, which is why 1,048,575 bytes read "1024.0 KB".
 */
function formatInvoiceFileSize(bytes: number): string {
  if (bytes < KIB) return `${bytes} B`;
  if (bytes < KIB * KIB) return `${(bytes / KIB).toFixed(1)} KB`;
  return `${(bytes / KIB / KIB).toFixed(1)} MB`;
}
