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
 * The way to change the mark in the settings' form. Fingers are quicker than the screen, and a picture takes a while to be
 * read: what they change is laid on the mark as it is by then.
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
