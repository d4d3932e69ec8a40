import { useMemo, useState } from "react";
import { ABOUT_BLOCK_FRAMES } from "../src/catalog/about/aboutBlocks";
import { CatalogAboutGallery } from "../src/catalog/about/CatalogAboutGallery";
import { PublicImageLightbox } from "../src/catalog/photos/ImageLightbox";
import { ProgressiveImage } from "../src/catalog/photos/ProgressiveImage";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { drawPhotos } from "./drawPhotos";
import { Section } from "./Section";

/** The page that tells buyers about a store. */
export function AboutAStore() {
  const photos = useMemo(() => drawPhotos(5), []);
  return (
    <Section title="Quienes somos">
      <CatalogAboutGallery block={{ images: photos, frame: "soft", alt: "Nuestra tienda" }} />
      {ABOUT_BLOCK_FRAMES.slice(0, 3).map(({ value }, place) => (
        <CatalogAboutGallery key={value} block={{ images: photos.slice(0, place + 1), frame: value }} />
      ))}
      <CatalogAboutGallery block={{ images: photos.slice(0, 1), height: 220 }} />
    </Section>
  );
}

const MARK = { enabled: true, layers: [{ text: "Tienda El Faro", textSize: 30, position: "bottom-right" }] };

export function LargePhotos() {
  const [index, setIndex] = useState<number | null>(null);
  const photos = useMemo(() => [...drawPhotos(1, 600, 1_200), ...drawPhotos(1, 1_200, 500)], []);
  return (
    <Section title="Fotos en pantalla completa">
      <QuorviSecondaryButton onClick={() => setIndex(0)}>Fotos con marca</QuorviSecondaryButton>
      <PublicImageLightbox
        images={photos}
        previewImages={photos}
        index={index}
        onIndexChange={setIndex}
        onClose={() => setIndex(null)}
        watermarkSettings={MARK}
      />
      <ProgressiveImage src="data:image/png;base64,AAAA" className="size-20 rounded-control" />
    </Section>
  );
}
