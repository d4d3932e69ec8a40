/*
 * Shows one labelled value with a button to copy it; the copying itself and the memory of what was
 * copied belong to the caller.
 */
import { Check, Copy } from "lucide-react";

interface CheckoutCopyRowProps {
  label: string;
  value: string;
  /**
   * Turns the icon into a check mark. The caller should set it for one row at a time, or several
   * rows look copied.
   */
  isCopied: boolean;
  onCopy: () => void;
}

export function CheckoutCopyRow({ label, value, isCopied, onCopy }: CheckoutCopyRowProps) {
  // Without a value the whole row disappears, so a caller can list all its rows and leave out the
  // missing ones by an empty text.
  if (!value) return null;
  const Icon = isCopied ? Check : Copy;
  return (
    <div className="flex items-center gap-3 py-1.5">
      <div className="min-w-0 flex-1">
        <dt className="text-muted text-small">{label}</dt>
        <dd className="select-all break-words font-semibold tabular-nums">{value}</dd>
      </div>
      <button
        type="button"
        aria-label={`Copiar ${label}`}
        onClick={onCopy}
        className={`grid size-11 shrink-0 place-items-center rounded-control border border-line hover:border-ink ${isCopied ? "text-good" : ""}`}
      >
        <Icon size={18} aria-hidden />
      </button>
    </div>
  );
}
