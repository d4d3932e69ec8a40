import type { StoredImage } from "../../../store-design/imageFraming";
import { PremiumBuilderImageViewport } from "../layout/PremiumBuilderImageViewport";

interface SectionPictureProps {
  settings?: Partial<StoredImage> & { animation?: string };
  src: string;
  className: string;
}

/** Shows a section's picture. It has the store's corners, unless the owner has chosen a shape for it. */
export function SectionPicture({ settings = {}, src, className }: SectionPictureProps) {
  const { imageCrop, altText = "", animation = "none" } = settings;
  const hasOwnForm = imageCrop !== undefined && (imageCrop.mask !== "rectangle" || imageCrop.radius > 0);
  return (
    <PremiumBuilderImageViewport
      settings={settings}
      respectMask={hasOwnForm}
      src={src}
      alt={altText}
      data-premium-animation={animation}
      frameClassName={`w-full ${className}`}
      fallbackClassName="grid place-items-center bg-current/8 text-current/40"
    />
  );
}
