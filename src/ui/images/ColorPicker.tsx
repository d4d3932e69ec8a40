/*
 * Shows a button with a swatch of the current colour and opens the picker's dialog from it. The
 * colour itself belongs to the caller: it comes in as a value and goes out through the callback
 * while the dialog is open. Just the open state is kept here.
 */
import { useState } from "react";
import { DARK_INK, normalizeHexColor } from "../../core/rules/colours";
import { ColorPickerModal } from "./ColorPickerModal";

interface ColorPickerProps {
  value?: string;
  /** Called at once with every colour, as "#rrggbb", while the picker is open. */
  onChange: (color: string) => void;
  /** What the colour is for. */
  label?: string;
  disabled?: boolean;
  className?: string;
  buttonClassName?: string;
  /** Shown beside the swatch. */
  previewLabel?: string;
  /** However it is closed: the last colour that was told stays. */
  onClose?: () => void;
  modalZIndex?: string;
}

/**
 * A value that isn't a colour, such as half a code, is shown as the dark default. Disabling blocks
 * the button but doesn't close a dialog that is already open.
 */
export function ColorPicker({
  value = DARK_INK,
  onChange,
  label = "Color",
  disabled = false,
  className = "",
  buttonClassName = "",
  previewLabel,
  onClose,
  modalZIndex = "z-1000",
}: ColorPickerProps) {
  const [isOpen, setIsOpen] = useState(false);
  const open = () => setIsOpen(true);
  const close = () => {
    setIsOpen(false);
    onClose?.();
  };
  // The dialog is mounted at opening and removed at closing, so it starts afresh from the current
  // value and the stored colours each time.
  return (
    <div className={`inline-flex ${className}`} data-quorvi-color-picker="true">
      <button
        type="button"
        title={label}
        aria-label={`Elegir ${label}`}
        aria-haspopup="dialog"
        onClick={open}
        disabled={disabled}
        data-quorvi-color-picker-trigger="true"
        className={`flex min-h-11 min-w-11 items-center justify-center gap-2 rounded-control border border-line bg-surface p-1.5 enabled:hover:border-ink disabled:cursor-not-allowed disabled:opacity-40 ${buttonClassName}`}
      >
        <span
          className="size-7.5 shrink-0 rounded-[6px] border border-line"
          style={{ background: normalizeHexColor(value) || DARK_INK }}
        />
        {previewLabel && <span className="pr-1.5">{previewLabel}</span>}
      </button>
      {isOpen && (
        <ColorPickerModal initialValue={value} onChange={onChange} onClose={close} label={label} zIndex={modalZIndex} />
      )}
    </div>
  );
}
