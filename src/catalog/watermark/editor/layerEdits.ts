import {
  type CatalogWatermarkLayer,
  type CatalogWatermarkSettings,
  normalizeCatalogWatermarkLayer,
} from "../../../inventory/media/watermark/watermarkSettings";

/** A change of the watermark's settings. Each function below returns one that is applied to the latest state. */
type WatermarkPatch = Partial<CatalogWatermarkSettings>;
export type WatermarkEdit = (current: CatalogWatermarkSettings) => WatermarkPatch;
export type UpdateWatermark = (patch: WatermarkPatch | WatermarkEdit) => void;

/** Changes a layer. Turning a layer on also turns the whole watermark on, so that it is visible. */
export function changeLayer(index: number, change: Partial<CatalogWatermarkLayer>): WatermarkEdit {
  return ({ layers }) => ({
    ...(change.enabled && { enabled: true }),
    embedded: false,
    layers: layers.map((layer, place) =>
      place === index ? normalizeCatalogWatermarkLayer({ ...layer, ...change }) : layer,
    ),
  });
}

/** Adds a layer. One for a picture is empty at first, and isn't drawn until it has one. */
export function addLayer(type: CatalogWatermarkLayer["type"], storeName: string): WatermarkEdit {
  const text = type === "text" ? nameStore(storeName) : "";
  const layer = { enabled: true, type, text, position: "center" };
  return ({ layers }) => ({
    enabled: true,
    embedded: false,
    layers: [...layers, normalizeCatalogWatermarkLayer(layer)],
  });
}

/** Removes a layer, unless it is the last one. */
export function removeLayer(index: number): WatermarkEdit {
  return ({ layers }) => ({
    embedded: false,
    layers: layers.length > 1 ? layers.filter((_, place) => place !== index) : layers,
  });
}

/** Turns the watermark on or off. If it has no text yet when it is turned on, it gets the store's name. */
export function switchWatermark(enabled: boolean, storeName: string): WatermarkEdit {
  return (current) => {
    const [first] = current.layers;
    const isWordless = enabled && first?.type === "text" && !first.text;
    return { ...(isWordless && storeName.trim() && changeLayer(0, { text: storeName })(current)), enabled };
  };
}

/** Returns the default text of a layer. */
export const nameStore = (storeName: string) => storeName.trim() || "Mi tienda";
