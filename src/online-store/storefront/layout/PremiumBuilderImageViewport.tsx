/*
 * Turns the stored settings of a section into two styles, one for a frame and one for the picture
 * that fills it. The frame carries the shape and the data attributes that describe it, and the
 * remaining props go on to ProgressiveImage.
 */
import type { ComponentProps, CSSProperties } from "react";
import { ProgressiveImage } from "../../../catalog/photos/ProgressiveImage";
import { toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import {
  getPremiumImageFrameStyle,
  getPremiumImageMediaStyle,
  type ImageStyle,
} from "../../../store-design/imageFraming";

/**
 * The picture's own class and style are taken out, because they come from imageClassName and
 * imageStyle here.
 */
interface PremiumBuilderImageViewportProps
  extends Omit<ComponentProps<typeof ProgressiveImage>, "className" | "style"> {
  /** The settings of the section that has the picture. */
  settings: object;
  frameClassName?: string;
  imageClassName?: string;
  frameStyle?: ImageStyle;
  imageStyle?: ImageStyle;
  respectAspectRatio?: boolean;
  respectMask?: boolean;
}

/** Shows a section's picture with the shape, the crop and the rotation that the owner has chosen. */
export function PremiumBuilderImageViewport({
  settings,
  frameClassName = "",
  imageClassName = "",
  fallbackClassName = "",
  frameStyle,
  imageStyle,
  respectAspectRatio,
  respectMask,
  ...image
}: PremiumBuilderImageViewportProps) {
  const frame = getPremiumImageFrameStyle(settings, frameStyle, { respectAspectRatio, respectMask });
  const media = getPremiumImageMediaStyle(settings, imageStyle);
  // Read only for the data attribute, which therefore names the stored mask even when respectMask
  // is false.
  const { mask } = toFields("imageCrop" in settings && settings.imageCrop);
  return (
    <div
      className={`relative ${frameClassName}`}
      style={frame as CSSProperties}
      data-premium-builder-image-viewport="true"
      data-premium-builder-edit-target="media"
      data-premium-builder-image-mask={toText(mask) || "rectangle"}
    >
      <ProgressiveImage
        {...image}
        className={`${FILLED} ${imageClassName}`}
        fallbackClassName={`${FILLED} ${fallbackClassName}`}
        style={media as CSSProperties}
      />
    </div>
  );
}

/**
 * Takes the picture out of the flow, so it gives the frame no height. The height has to come from
 * the frame's style or class.
 */
const FILLED = "absolute inset-0 size-full";
