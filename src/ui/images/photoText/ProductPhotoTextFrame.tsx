import { type CSSProperties, type ReactNode, useRef } from "react";
import { PHOTO_TEXT_LOOK } from "./drawProductPhotoText";
import { UNITS_PER_SIDE } from "./layerPlacement";
import { normalizeProductPhotoText, type ProductPhotoText } from "./productPhotoText";
import { useCatalogWatermarkGesture } from "./useCatalogWatermarkGesture";
import { getWatermarkFontFamily } from "./watermarkFonts";

interface ProductPhotoTextFrameProps {
  value: ProductPhotoText | undefined;
  onChange: (layer: ProductPhotoText) => void;
  disabled?: boolean;
  /** The photo. The frame is as large as it. */
  children: ReactNode;
}

/** Shows the text on the photo as it will be saved, and lets fingers move, turn and scale it there. */
export function ProductPhotoTextFrame({ value, onChange, disabled = false, children }: ProductPhotoTextFrameProps) {
  const frameRef = useRef<HTMLDivElement>(null);
  const handlers = useCatalogWatermarkGesture({
    frameRef,
    layers: value && !disabled ? [value] : [],
    onChangeLayer: (layer) => onChange(normalizeProductPhotoText(layer)),
  });
  return (
    <div
      data-quorvi-modal-swipe-ignore="true"
      data-product-photo-editor-frame="true"
      className="relative flex"
      {...handlers}
    >
      {children}
      {/* Within the photo's border, and cut at its edge as the saved text is. */}
      <div
        ref={frameRef}
        className="pointer-events-none absolute inset-px overflow-hidden rounded-card [container-type:size]"
      >
        {value?.text.trim() && (
          <span
            data-product-image-text="true"
            data-watermark-layer="0"
            className={`absolute w-max select-none text-center outline-1 outline-[#ffffffa6] outline-dashed outline-offset-3 [overflow-wrap:anywhere] ${disabled ? "" : "pointer-events-auto cursor-move touch-none"}`}
            style={getTextStyle(value)}
          >
            {value.text}
          </span>
        )}
      </div>
    </div>
  );
}

/** Counted from the frame's shorter side, as the drawing counts from the photo's. */
const toUnits = (units: number) => `${(units * 100) / UNITS_PER_SIDE}cqmin`;

function getTextStyle({ fontFamily, color, textSize, rotation, ...place }: ProductPhotoText): CSSProperties {
  const { weight, lineHeight, widthShare, shadowColor, shadowOffset, shadowBlur } = PHOTO_TEXT_LOOK;
  return {
    left: `${place.offsetXPercent}%`,
    top: `${place.offsetYPercent}%`,
    transform: `translate(-50%, -50%) rotate(${rotation}deg)`,
    maxWidth: `${widthShare * 100}%`,
    fontFamily: getWatermarkFontFamily(fontFamily),
    fontWeight: weight,
    fontSize: toUnits(textSize),
    lineHeight,
    color,
    textShadow: `0 ${toUnits(shadowOffset)} ${toUnits(shadowBlur)} ${shadowColor}`,
  };
}
