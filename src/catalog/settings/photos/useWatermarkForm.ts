import { useLayoutEffect, useRef } from "react";
import {
  type CatalogWatermarkSettings,
  normalizeCatalogWatermark,
} from "../../../inventory/media/watermark/watermarkSettings";
import type { UpdateWatermark } from "../../watermark/editor/layerEdits";

interface WatermarkValues {
  catalogWatermark: CatalogWatermarkSettings;
}

/**
 * Returns the function that changes the watermark in the settings' form. Changes can be faster than the screen, and
 * reading a picture takes a while, so each one is applied to the latest state.
 */
export function useWatermarkForm(
  { catalogWatermark }: WatermarkValues,
  change: (patch: WatermarkValues) => void,
): UpdateWatermark {
  const latest = useRef(catalogWatermark);
  useLayoutEffect(() => {
    latest.current = catalogWatermark;
  }, [catalogWatermark]);
  return (patch) => {
    const { current } = latest;
    latest.current = normalizeCatalogWatermark({
      ...current,
      ...(typeof patch === "function" ? patch(current) : patch),
    });
    change({ catalogWatermark: latest.current });
  };
}
