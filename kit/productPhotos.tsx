/*
 * Opens the photo format prompt and the photo strip of a variant or an add-on. The format chosen
 * in the prompt is kept here, shown on its button and passed to the strip, so a choice made first
 * affects the photos that are added later.
 */
import { useState } from "react";
import { PhotoFormatPrompt } from "../src/inventory/editor/dialogs/PhotoFormatPrompt";
import { ProductPhotoStripDialog } from "../src/inventory/editor/dialogs/ProductPhotoStripDialog";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import type { PhotoAspectRatio } from "../src/ui/images/logoFrame";
import { Section } from "./Section";

export function ProductPhotos() {
  // One value instead of a flag for each dialog, so two can't be open together. It doubles as the
  // strip's `kind`.
  const [open, setOpen] = useState<"format" | "variant" | "addon">();
  const [photoAspectRatio, setPhotoAspectRatio] = useState<PhotoAspectRatio>("1:1");
  // Shared by both kinds: photos added for the variant also appear for the add-on. Changes are
  // merged, so the name stays when only images are sent.
  const [part, setPart] = useState({ name: "Talla M", images: [] as string[] });
  const [notice, setNotice] = useState("");
  const close = () => setOpen(undefined);
  return (
    <Section title="Fotos de productos">
      <div className="flex flex-wrap gap-2">
        <QuorviSecondaryButton onClick={() => setOpen("format")}>Formato {photoAspectRatio}</QuorviSecondaryButton>
        <QuorviSecondaryButton onClick={() => setOpen("variant")}>Fotos de una variable</QuorviSecondaryButton>
        <QuorviSecondaryButton onClick={() => setOpen("addon")}>Fotos de un opcional</QuorviSecondaryButton>
      </div>
      <output className="text-muted text-small">{notice}</output>
      {open === "format" && (
        <PhotoFormatPrompt
          restaurantMode={false}
          choose={(ratio) => {
            // Choosing also closes the prompt, while closing it without a choice keeps the
            // previous format.
            setPhotoAspectRatio(ratio);
            close();
          }}
          onClose={close}
        />
      )}
      {(open === "variant" || open === "addon") && (
        <ProductPhotoStripDialog
          kind={open}
          part={part}
          change={(photos) => setPart({ ...part, ...photos })}
          settings={{ restaurantMode: false, photoAspectRatio, showNotification: setNotice }}
          onClose={close}
        />
      )}
    </Section>
  );
}
