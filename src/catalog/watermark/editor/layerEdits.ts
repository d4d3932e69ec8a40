import {
  type CatalogWatermarkLayer,
  type CatalogWatermarkSettings,
  normalizeCatalogWatermarkLayer,
} from "../../../inventory/media/watermark/watermarkSettings";

/** What a store does with the layers of its mark. Each gives what changes in the settings as they are by then. */
type WatermarkPatch = Partial<CatalogWatermarkSettings>;
export type WatermarkEdit = (current: CatalogWatermarkSettings) => WatermarkPatch;
export type UpdateWatermark = (patch: WatermarkPatch | WatermarkEdit) => void;

/** Whoever switches a layer on wants to see it: the whole mark goes on with it. */
export function changeLayer(index: number, change: Partial<CatalogWatermarkLayer>): WatermarkEdit {
  return ({ layers }) => ({
    ...(change.enabled && { enabled: true }),
    embedded: false,
    layers: layers.map((layer, place) =>
      place === index ? normalizeCatalogWatermarkLayer({ ...layer, ...change }) : layer,
    ),
  });
}

/** A picture's layer begins without one, and isn't drawn until it has it. */
export function addLayer(type: CatalogWatermarkLayer["type"], storeName: string): WatermarkEdit {
  const text = type === "text" ? nameStore(storeName) : "";
  const layer = { enabled: true, type, text, position: "center" };
  return ({ layers }) => ({
    enabled: true,
    embedded: false,
    layers: [...layers, normalizeCatalogWatermarkLayer(layer)],
  });
}

/** The last one stays. */
export function removeLayer(index: number): WatermarkEdit {
  return ({ layers }) => ({
    embedded: false,
    layers: layers.length > 1 ? layers.filter((_, place) => place !== index) : layers,
  });
}

/** A mark that is switched on for the first time says whose photos these are. */
export function switchWatermark(enabled: boolean, storeName: string): WatermarkEdit {
  return (current) => {
    const [first] = current.layers;
    const isWordless = enabled && first?.type === "text" && !first.text;
    return { ...(isWordless && storeName.trim() && changeLayer(0, { text: storeName })(current)), enabled };
  };
}

/** In place of a text that nobody has written yet. */
export const nameStore = (storeName: string) => storeName.trim() || "Mi tienda";
