import { ImagePlus, Trash2, Type } from "lucide-react";
import type { CatalogWatermarkLayer } from "../../../inventory/media/watermark/watermarkSettings";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { addLayer, removeLayer, type UpdateWatermark } from "./layerEdits";

interface LayerTabsProps {
  layers: readonly CatalogWatermarkLayer[];
  active: number;
  onSelect: (index: number) => void;
  updateWatermark: UpdateWatermark;
  storeName: string;
}

/** Which of the one or two layers is being edited. */
export function LayerTabs({ layers, active, onSelect, updateWatermark, storeName }: LayerTabsProps) {
  const add = (type: CatalogWatermarkLayer["type"]) => {
    updateWatermark(addLayer(type, storeName));
    onSelect(layers.length);
  };
  const remove = () => {
    updateWatermark(removeLayer(active));
    onSelect(0);
  };
  return (
    <div className="flex flex-col gap-2">
      <div
        role="tablist"
        aria-label="Capas de marca de agua"
        className="flex gap-1 rounded-control border border-line bg-surface-2 p-1"
      >
        {layers.map(({ type }, index) => (
          <button
            // biome-ignore lint/suspicious/noArrayIndexKey: a layer is known by its place
            key={index}
            type="button"
            role="tab"
            aria-selected={index === active}
            onClick={() => onSelect(index)}
            className={`min-h-11 min-w-0 flex-1 rounded-control px-2 font-medium ${index === active ? "bg-ink text-app" : "text-muted hover:bg-surface"}`}
          >
            {`Marca ${index + 1} · ${type === "image" ? "Imagen" : "Texto"}`}
          </button>
        ))}
      </div>
      {layers.length === 1 ? (
        <div data-quorvi-replaced-by-tap="true" className="flex flex-wrap gap-2 *:flex-1 *:px-2!">
          <QuorviSecondaryButton icon={Type} onClick={() => add("text")}>
            Añadir texto
          </QuorviSecondaryButton>
          <QuorviSecondaryButton icon={ImagePlus} onClick={() => add("image")}>
            Añadir imagen
          </QuorviSecondaryButton>
        </div>
      ) : (
        <QuorviSecondaryButton data-quorvi-replaced-by-tap="true" icon={Trash2} onClick={remove}>
          Eliminar esta marca
        </QuorviSecondaryButton>
      )}
    </div>
  );
}
