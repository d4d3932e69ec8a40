/*
 * Shows a tab for each layer and the button that changes their number: two ways to add while there
 * is a single layer, and otherwise one to delete the active layer. That is how this screen keeps a
 * mark between one and two layers. Adding and removing each send an edit to the parent and then
 * choose the tab that fits the new list, since the selection isn't part of the settings.
 */
import { ImagePlus, Trash2, Type } from "lucide-react";
import type { CatalogWatermarkLayer } from "../../../inventory/media/watermark/watermarkSettings";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviTabs } from "../../../ui/controls/QuorviSegmentedControl";
import { addLayer, removeLayer, type UpdateWatermark } from "./layerEdits";

interface LayerTabsProps {
  layers: readonly CatalogWatermarkLayer[];
  /**
   * The index of the open tab, and also of the layer that the delete button takes out.
   */
  active: number;
  onSelect: (index: number) => void;
  updateWatermark: UpdateWatermark;
  storeName: string;
}

/** Chooses which of the one or two layers is edited. */
export function LayerTabs({ layers, active, onSelect, updateWatermark, storeName }: LayerTabsProps) {
  // Serves both buttons; they differ only in the kind of layer.
  const add = (type: CatalogWatermarkLayer["type"]) => {
    updateWatermark(addLayer(type, storeName));
    // `layers` is still the list from before the edit, so its length is the index of the layer put
    // at the end: with one layer it is 1, the second tab.
    onSelect(layers.length);
  };
  const remove = () => {
    updateWatermark(removeLayer(active));
    // Of two layers the one that is left has index 0, whichever was deleted.
    onSelect(0);
  };
  // A tab's value is its index and its label counts from one, so index 1 with a picture reads
  // "Marca 2 · Imagen".
  return (
    <div className="flex flex-col gap-2">
      <QuorviTabs
        aria-label="Capas de marca de agua"
        value={active}
        onChange={onSelect}
        options={layers.map(({ type }, index) => ({
          value: index,
          label: `Marca ${index + 1} · ${type === "image" ? "Imagen" : "Texto"}`,
        }))}
      />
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
