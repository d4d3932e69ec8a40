/*
 * Offers two photo formats as large buttons and reports the chosen one. The first click disables
 * both buttons and then calls the caller's function. The prompt doesn't close itself after a
 * choice, so its owner has to remove it. The store's mode changes only the wording, not the
 * formats.
 */
import { Image } from "lucide-react";
import { useState } from "react";
import type { PhotoAspectRatio } from "../../../ui/images/logoFrame";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { getPhotoShape } from "../photos/PhotoTile";

interface PhotoFormatPromptProps {
  restaurantMode: boolean;
  /**
   * Whatever this returns is ignored, so a promise isn't waited for here.
   */
  choose: (photoAspectRatio: PhotoAspectRatio) => unknown;
  /**
   * Called when the prompt is closed through the modal. No format is reported then.
   */
  onClose: () => void;
}

/**
 * Each ratio is the value reported, the key of its button and the text shown on it. Because of "as
 * const" it stays a literal type that fits PhotoAspectRatio, where a plain string wouldn't.
 */
const FORMATS = [
  { ratio: "1:1", name: "Cuadrada" },
  { ratio: "3:4", name: "Vertical" },
] as const;

/** Asks for the format of all the store's photos, before its first product. */
export function PhotoFormatPrompt({ restaurantMode, choose, onClose }: PhotoFormatPromptProps) {
  // Never goes back to false, so one mounted prompt accepts a single choice.
  const [isChosen, setIsChosen] = useState(false);
  // Both branches give the question first and the note second, and the destructuring relies on
  // that order.
  const [question, note] = restaurantMode
    ? [
        "Elige el formato de fotos para tus platos y bebidas.",
        "Se aplicará en el menú, la toma de pedidos y el menú digital. Puedes cambiarlo después en Menú digital.",
      ]
    : [
        "Elige la relacion de imagen para tus productos.",
        "Este ajuste se usara en inventario, carrito y catalogo. Puedes cambiarlo despues en Catalogo publico.",
      ];
  return (
    <QuorviModal
      isOpen
      title="Formato de fotos"
      maxWidth="sm:max-w-md"
      bodyClassName="flex flex-col gap-4"
      onClose={onClose}
    >
      <p>{question}</p>
      <div className="grid grid-cols-2 gap-3">
        {FORMATS.map(({ ratio, name }) => (
          <button
            key={ratio}
            type="button"
            disabled={isChosen}
            onClick={() => {
              // Disables both buttons from the next render on, so a second click can't report
              // another format while the first is being handled.
              setIsChosen(true);
              choose(ratio);
            }}
            className="flex flex-col items-center justify-end gap-3 rounded-card border border-line p-4 enabled:hover:border-ink"
          >
            <span
              className={`grid w-24 place-items-center rounded-control bg-surface-2 text-muted ${getPhotoShape(ratio)}`}
            >
              <Image size={28} strokeWidth={1.4} aria-hidden />
            </span>
            <span>
              <span className="block font-semibold tabular-nums">{ratio}</span>
              <span className="block text-muted text-small">{name}</span>
            </span>
          </button>
        ))}
      </div>
      <p className="text-muted text-small">{note}</p>
    </QuorviModal>
  );
}
