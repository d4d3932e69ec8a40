/*
 * Draws a text that can be copied, by a long press on it or by a button, but not by both at once.
 * Either way leads to the same copy step, which writes the trimmed value to the clipboard and then
 * reports success or failure through the caller's notification. Order numbers go through the same
 * component, with their leading signs taken off before.
 */
import { Copy } from "lucide-react";
import type { ElementType, MouseEvent, ReactNode } from "react";
import { useLongPress } from "../gestures/useLongPress";
import { writeClipboardText } from "./clipboard";

interface CopyableProps {
  /**
   * This is what gets copied, even where children are shown in its place.
   */
  value?: string | number | null;
  /** Shown instead of the value. */
  children?: ReactNode;
  className?: string;
  /** The element to render. */
  as?: ElementType;
  showNotification?: (message: string, type: "success" | "error") => void;
}

interface CopyableTextProps extends CopyableProps {
  /** The value's name, for the messages. */
  label?: string;
  /**
   * Shown if there are neither children nor a value.
   */
  emptyText?: string;
  /**
   * Goes to the inner text, while className goes to the element around text and button.
   */
  textClassName?: string;
  showCopyButton?: boolean;
}

/** A text that a long press copies, or a button beside it. */
export function CopyableText({
  value,
  children,
  label = "dato",
  emptyText = "Sin registrar",
  showCopyButton = false,
  showNotification,
  className = "",
  textClassName = "",
  as: Element = "span",
}: CopyableTextProps) {
  // Only null and undefined become empty: 0 is copied as "0". An empty text turns off both the
  // long press and the button.
  const text = String(value ?? "").trim();
  const name = label.trim() || "Dato";
  const lowerName = name.toLowerCase();

  // A refused clipboard ends here as a message, so the callers have no rejection to handle.
  const copy = async () => {
    try {
      await writeClipboardText(text);
    } catch {
      showNotification?.(`No se pudo copiar ${lowerName}.`, "error");
      return;
    }
    showNotification?.(`${name} copiado.`, "success");
  };
  const copyByButton = (event: MouseEvent) => {
    event.preventDefault();
    // A card around the text may react to clicks itself, and would open with each copy.
    event.stopPropagation();
    void copy();
  };
  const { getLongPressProps } = useLongPress({ source: "copyable-text", delay: 500, onLongPress: copy });
  // With a button or without a text this is false or "", and spreading either adds no properties.
  const longPress = text &&
    !showCopyButton && {
      ...getLongPressProps({ id: name, context: "copyable-text" }),
      title: `Mantén presionado para copiar ${lowerName}`,
    };

  return (
    <Element
      {...longPress}
      data-quorvi-copyable-text={text || undefined}
      className={`${showCopyButton ? "inline-flex max-w-full items-center gap-1" : ""} ${className}`}
    >
      <span className={`min-w-0 ${textClassName}`}>{children ?? (text || emptyText)}</span>
      {showCopyButton && text && (
        <button
          type="button"
          aria-label={`Copiar ${lowerName}`}
          title={`Copiar ${lowerName}`}
          data-quorvi-copy-button="true"
          onClick={copyByButton}
          className="grid size-9 shrink-0 place-items-center rounded-control text-muted hover:bg-surface-2 pointer-coarse:size-11"
        >
          <Copy size={16} aria-hidden />
        </button>
      )}
    </Element>
  );
}

interface CopyableOrderNumberProps extends CopyableProps {
  /**
   * Changes only what is drawn; the copied number has no sign in either case.
   */
  showHash?: boolean;
}

/** Anything longer is an id, and takes the lines that it needs. */
const LONGEST_NUMBER = 20;

/** Half a number would be another one: it stays on its line. */
export function CopyableOrderNumber({ value, children, showHash = true, ...props }: CopyableOrderNumberProps) {
  // "###1042" becomes "1042", is copied like that, and is drawn as "#1042" with a single sign.
  const number = String(value ?? "")
    .replace(/^#+/, "")
    .trim();
  return (
    <CopyableText {...props} value={number} label="Identificador del pedido">
      <span
        data-quorvi-copy-order-number={number || undefined}
        className={number.length > LONGEST_NUMBER ? "" : "whitespace-nowrap"}
      >
        {children ?? `${showHash && number ? "#" : ""}${number}`}
      </span>
    </CopyableText>
  );
}
