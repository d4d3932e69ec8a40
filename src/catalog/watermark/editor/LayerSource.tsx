/*
 * Offers three sources for a layer's content and turns each choice into one patch for the parent.
 * The logo and the text are at hand and are applied at once; a file from the device is first
 * checked for its type and then read, with the button showing that it is busy. A failure leaves
 * the layer as it was and shows a message. Going back to text keeps the words the layer had, and
 * takes the store's name only if there are none.
 */
import { Store, Type, Upload } from "lucide-react";
import { useState } from "react";
import type { CatalogWatermarkLayer } from "../../../inventory/media/watermark/watermarkSettings";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { useFileChooser } from "../../../ui/controls/useFileChooser";
import { MARK_PICTURE_TYPES, readMarkPicture } from "./readMarkPicture";

interface LayerSourceProps {
  layer: CatalogWatermarkLayer;
  change: (change: Partial<CatalogWatermarkLayer>) => void;
  storeName: string;
  /**
   * Empty if the store has no logo, and then the logo's button is disabled.
   */
  logoCandidate: string;
}

/** Chooses what a layer shows: the store's logo, a text, or a picture from the device. That also turns the layer on. */
export function LayerSource({ layer, change, storeName, logoCandidate }: LayerSourceProps) {
  const [error, setError] = useState("");
  const [isReading, setIsReading] = useState(false);
  // Sends type, picture and `enabled` together, so that the layer isn't drawn as a picture with an
  // outdated address in between. The text isn't part of the patch.
  const showPicture = (imageUrl: string) => change({ type: "image", imageUrl, enabled: true });
  // The file dialog's filter is only a hint to the browser and can be passed by, so the type is
  // checked again here. A GIF, for example, ends with the message, before anything is read and
  // before the button turns busy.
  const upload = async (file: File) => {
    // A message about the file before would otherwise stay on screen beside a picture that has
    // been read well.
    setError("");
    if (!MARK_PICTURE_TYPES.includes(file.type)) return setError("Selecciona una imagen JPG, PNG o WebP.");
    setIsReading(true);
    try {
      showPicture(await readMarkPicture(file));
    } catch {
      // The layer is untouched in this case, since it is changed only after reading has succeeded.
      setError("No se pudo leer la imagen. Vuelve a seleccionarla.");
    } finally {
      // Runs after success and failure alike, so the button can't stay busy.
      setIsReading(false);
    }
  };
  // Joining without an argument puts commas between the types, which is the form `accept` needs.
  // It is the same list as in the check above, so the two can't disagree. The returned `input` has
  // to be rendered, as it is among the buttons below.
  const { chooseFile, input } = useFileChooser({
    label: "Imagen de la marca",
    accept: MARK_PICTURE_TYPES.join(),
    onChoose: upload,
  });
  return (
    <>
      {error && (
        <p role="alert" className="rounded-control bg-bad-ground p-3 text-bad">
          {error}
        </p>
      )}
      <div className="flex flex-wrap gap-2 *:flex-auto *:px-2!">
        <QuorviSecondaryButton icon={Store} disabled={!logoCandidate} onClick={() => showPicture(logoCandidate)}>
          Logo
        </QuorviSecondaryButton>
        <QuorviSecondaryButton
          icon={Type}
          onClick={() => change({ type: "text", text: layer.text || storeName, enabled: true })}
        >
          Texto
        </QuorviSecondaryButton>
        <QuorviSecondaryButton icon={Upload} loading={isReading} onClick={chooseFile}>
          Subir imagen
        </QuorviSecondaryButton>
        {input}
      </div>
    </>
  );
}
