import { type CSSProperties, useState } from "react";
import { UNITS_PER_SIDE } from "../../../ui/images/photoText/layerPlacement";
import { getWatermarkFontFamily } from "../../../ui/images/photoText/watermarkFonts";
import { getShadowColor, isVisibleWatermarkLayer, needsWatermarkOverlay } from "./watermarkPlacement";
import { type CatalogWatermarkLayer, normalizeCatalogWatermark } from "./watermarkSettings";

interface CatalogWatermarkOverlayProps {
  /** A store's record, a published catalog, or only the watermark's settings. */
  settings: unknown;
  variant?: "default" | "compact" | "fullscreen";
  /** True in the editor, where fingers can drag the layers. */
  interactive?: boolean;
  /** The position of the layer that is being edited. */
  activeLayer?: number;
}

/** Shows the store's watermark over a photo that doesn't contain it yet. It fills the nearest positioned frame. */
export function CatalogWatermarkOverlay(props: CatalogWatermarkOverlayProps) {
  const { settings, variant = "default", interactive = false, activeLayer = 0 } = props;
  if (!needsWatermarkOverlay(settings)) return null;
  return (
    <span
      aria-hidden={!interactive}
      data-public-catalog-watermark="layers"
      data-watermark-variant={variant}
      className="pointer-events-none absolute inset-0 overflow-hidden"
      // The lengths below are shares of the frame, just as they are shares of the photo when the watermark is drawn
      // into it.
      style={{ containerType: "size" }}
    >
      {normalizeCatalogWatermark(settings).layers.map((layer, place) => {
        if (!isVisibleWatermarkLayer(layer)) return null;
        const Layer = layer.type === "image" ? ImageLayer : TextLayer;
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: a layer is known by its place, and each picture has its own shape
          <span key={`${place}:${layer.imageUrl}`} className="absolute inset-0 grid p-[3.333cqmin]">
            <Layer
              layer={layer}
              place={place}
              className={interactive ? `${HOLDABLE} ${place === activeLayer ? OUTLINED : ""}` : ""}
            />
          </span>
        );
      })}
    </span>
  );
}

/** Enlarges the area that can be touched, so that even the smallest text is as large as a fingertip. */
const HOLDABLE = "pointer-events-auto cursor-move touch-none select-none before:absolute before:-inset-4";

/** An outline that is visible on light and on dark photos. */
const OUTLINED = "shadow-[0_0_0_4px_#00000059] outline-1 outline-[#ffffff] outline-dashed outline-offset-2";

const toShorterSide = (units: number) => `${(units * 100) / UNITS_PER_SIDE}cqmin`;

interface LayerProps {
  layer: CatalogWatermarkLayer;
  /** The position among all of the store's layers, including those that aren't drawn. */
  place: number;
  className: string;
}

function TextLayer({ layer, place, className }: LayerProps) {
  const shadow = `0 0.476cqmin ${toShorterSide(layer.shadowBlur)} ${getShadowColor(layer)}`;
  return (
    <span
      data-watermark-layer={place}
      className={`max-w-[78cqw] text-center leading-[1.12] [overflow-wrap:anywhere] ${className}`}
      style={{
        ...placeLayer(layer),
        color: layer.color,
        fontFamily: getWatermarkFontFamily(layer.fontFamily),
        fontSize: toShorterSide(layer.textSize),
        fontWeight: layer.fontWeight,
        letterSpacing: toShorterSide(layer.letterSpacing),
        textShadow: layer.shadowEnabled ? shadow : undefined,
        WebkitTextStroke: layer.outlineEnabled
          ? `${toShorterSide(layer.outlineWidth)} ${layer.outlineColor}`
          : undefined,
      }}
    >
      {layer.text}
    </span>
  );
}

function ImageLayer({ layer, place, className }: LayerProps) {
  /** The picture's height divided by its width, known once it is loaded. */
  const [ratio, setRatio] = useState(1);
  const corner = layer.imageCornerRadiusPercent * Math.min(1, ratio);
  const shadow = `drop-shadow(0 0.5cqmin ${toShorterSide(layer.shadowBlur)} ${getShadowColor(layer)})`;
  return (
    <img
      data-watermark-layer={place}
      src={layer.imageUrl}
      alt={`Imagen de marca ${place + 1}`}
      draggable={false}
      onLoad={({ currentTarget: { naturalHeight, naturalWidth } }) =>
        setRatio(naturalHeight / (naturalWidth || 1) || 1)
      }
      className={`h-auto max-w-[70cqw] ${className}`}
      style={{
        ...placeLayer(layer),
        width: `min(${layer.imageSizePercent}cqw, ${70 / ratio}cqh)`,
        borderRadius: `${corner}% / ${corner / ratio}%`,
        filter: layer.shadowEnabled ? shadow : undefined,
      }}
    />
  );
}

/**
 * Places a layer at one of nine positions inside the margin, or with its centre on a point. It is rotated about its own
 * centre.
 */
function placeLayer({
  position,
  offsetXPercent,
  offsetYPercent,
  rotation,
  opacity,
}: CatalogWatermarkLayer): CSSProperties {
  const rotate = `${rotation}deg`;
  if (position === "custom") {
    const point = { left: `${offsetXPercent}%`, top: `${offsetYPercent}%`, translate: "-50% -50%" };
    return { position: "absolute", width: "max-content", ...point, rotate, opacity };
  }
  const align = (start: string, end: string) =>
    position.includes(start) ? "start" : position.includes(end) ? "end" : "center";
  return { alignSelf: align("top", "bottom"), justifySelf: align("left", "right"), rotate, opacity };
}
