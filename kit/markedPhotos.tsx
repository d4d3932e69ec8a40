import { useEffect, useState } from "react";
import { CatalogWatermarkOverlay } from "../src/inventory/media/watermark/CatalogWatermarkOverlay";
import { renderWatermarkedImage } from "../src/inventory/media/watermark/renderWatermarkedImage";
import { Section } from "./Section";

const draw = (width: number, height: number, colour: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="100%" height="100%" fill="${colour}"/></svg>`;
const toAddress = (drawing: string) => `data:image/svg+xml,${encodeURIComponent(drawing)}`;

/** Larger than the largest canvas that is used. */
const PHOTO = draw(6_000, 4_000, "#000000");

const catalogWatermark = {
  enabled: true,
  layers: [
    {
      text: "Tienda El Faro",
      textSize: 48,
      opacity: 0.5,
      position: "center",
      rotation: -8,
      outlineEnabled: true,
      outlineColor: "#ffffff",
      outlineWidth: 6,
      shadowColor: "#ffffff",
      shadowOpacity: 1,
    },
    {
      type: "image",
      imageUrl: toAddress(draw(100, 400, "#ff0000")),
      opacity: 0.9,
      position: "top-left",
      imageSizePercent: 40,
      imageCornerRadiusPercent: 20,
      shadowEnabled: false,
    },
  ],
};

/** Shows a watermark written into a photo, and one drawn over it as on pages. Both should look the same. */
export function MarkedPhotos() {
  const [marked, setMarked] = useState<{ address: string; type: string }>();
  useEffect(() => {
    const sourceBlob = new Blob([PHOTO], { type: "image/svg+xml" });
    renderWatermarkedImage({ sourceBlob, watermarkSettings: { catalogWatermark }, outputType: "image/webp" }).then(
      (photo) => setMarked({ address: URL.createObjectURL(photo), type: photo.type }),
    );
  }, []);
  return (
    <Section title="Marca de agua">
      {marked && (
        <figure>
          <img src={marked.address} alt="Foto marcada" className="w-full" />
          <figcaption className="text-muted text-small">{marked.type}</figcaption>
        </figure>
      )}
      <div className="relative">
        <img src={toAddress(PHOTO)} alt="" className="w-full" />
        <CatalogWatermarkOverlay settings={{ catalogWatermark }} />
      </div>
    </Section>
  );
}
