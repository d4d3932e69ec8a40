/*
 * Opens a full-screen editor for the framing of a section's picture. The dialog works out which
 * picture it is and what kind of section holds it; `Studio` then keeps a working crop through
 * `useFraming` and shares it and its actions with the stage and the controls. Nothing reaches the
 * section until the apply button passes the whole crop to `onApply`. Closing goes through
 * `onCancel` and drops the working crop, and in both cases it is the parent that changes `open`.
 */
import { Move, Redo2, Undo2, X } from "lucide-react";
import type { PremiumBuilderSection } from "../../../store-design/builderSection";
import type { PremiumStorefrontStyle } from "../../../store-design/builderTheme";
import type { PremiumImageCrop, StoredImage } from "../../../store-design/imageFraming";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { RowButton } from "../../../ui/controls/RowButton";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { isPhotoBehindTexts } from "../../storefront/sections/heroes/landingLooks";
import { PanelHead } from "../controls/panelParts";
import { useUndoKeys } from "../useUndoKeys";
import { FramingControls, type FramingControlsProps } from "./FramingControls";
import { ImageStage } from "./ImageStage";
import { useFraming } from "./useFraming";

interface PremiumMediaStudioDialogProps {
  open?: boolean;
  /** The section whose picture is framed. */
  section?: PremiumBuilderSection;
  storefrontStyle: PremiumStorefrontStyle;
  onCancel: () => void;
  onApply: (patch: { imageCrop: PremiumImageCrop }) => void;
}

/**
 * Frames a section's picture without changing its file. The dialog has its own undo, apart from that of the designer.
 */
export function PremiumMediaStudioDialog(props: PremiumMediaStudioDialogProps) {
  const { open = false, section, storefrontStyle, onCancel, onApply } = props;
  // Without a section there is nothing to frame, so not even the modal is rendered, whatever
  // `open` says.
  if (!section) return null;
  // Not all kinds of section have a picture in their settings. The `in` check narrows the type,
  // and the others get an empty image instead of an error.
  const image: Partial<StoredImage> = "imageUrl" in section.settings ? section.settings : {};
  // The key of `Studio` joins the section's id and its stored crop, so another section or a newly
  // stored crop starts a fresh working copy with an empty history. The crop is compared as text
  // because an equal crop in a new object must not throw away edits in progress.
  // `isPhotoBehindTexts` is asked only for a hero, so other sections never show the note about the
  // background.
  return (
    <QuorviModal
      isOpen={open}
      onClose={onCancel}
      fullscreen
      hideHeader
      backLayerId="premium-builder-media-studio"
      backLayerLabel="Editor profesional de imagen"
      bodyClassName="flex flex-col overflow-hidden! p-0!"
    >
      <Studio
        key={`${section.id} ${JSON.stringify(image.imageCrop)}`}
        image={image}
        isCover={section.type === "hero"}
        isBehindTexts={section.type === "hero" && isPhotoBehindTexts(storefrontStyle, section.settings.layout)}
        onCancel={onCancel}
        onApply={onApply}
      />
    </QuorviModal>
  );
}

/**
 * The callbacks and flags are picked from the types they come from, so a change there is noticed
 * here by the type checker.
 */
interface StudioProps
  extends Pick<PremiumMediaStudioDialogProps, "onCancel" | "onApply">,
    Pick<FramingControlsProps, "isCover" | "isBehindTexts"> {
  image: Partial<StoredImage>;
}

/**
 * Must stay a component of its own: the key can only restart the framing and its history if both
 * live below the element that carries it.
 */
function Studio({ image, isCover, isBehindTexts, onCancel, onApply }: StudioProps) {
  const { crop, canUndo, canRedo, actions } = useFraming(image.imageCrop);
  // The keys and the two history buttons call the same actions, so they walk through one history.
  // `canUndo` and `canRedo` only disable the buttons; the keys call the actions regardless.
  useUndoKeys({ onUndo: actions.undo, onRedo: actions.redo });
  return (
    <div data-premium-builder-image-editor-dialog="true" className="flex min-h-0 flex-1 flex-col">
      <header className="flex items-start justify-between gap-4 border-line border-b px-5 py-3">
        <PanelHead
          eyebrow="Media Studio"
          title="Recorta y compone la imagen"
          text="Los cambios son no destructivos: el archivo original permanece intacto."
        />
        <RowButton icon={X} name="Cerrar editor de imagen" onClick={onCancel} />
      </header>
      <div className="flex min-h-0 flex-1 flex-col lg:flex-row">
        <section className="flex min-h-72 min-w-0 flex-1 flex-col gap-3 bg-surface-2 p-5">
          {/* biome-ignore lint/a11y/useSemanticElements: these are buttons, no fields. */}
          <div role="group" aria-label="Historial de edición de imagen" className="flex justify-end">
            <RowButton
              icon={Undo2}
              name="Deshacer edición de imagen"
              title="Deshacer"
              disabled={!canUndo}
              onClick={actions.undo}
            />
            <RowButton
              icon={Redo2}
              name="Rehacer edición de imagen"
              title="Rehacer"
              disabled={!canRedo}
              onClick={actions.redo}
            />
          </div>
          <ImageStage image={image} crop={crop} actions={actions} />
          <p className="flex items-center justify-center gap-1.5 text-muted text-small">
            <Move size={15} aria-hidden /> Arrastra la imagen para ubicarla dentro del contenedor.
          </p>
        </section>
        <FramingControls crop={crop} actions={actions} isCover={isCover} isBehindTexts={isBehindTexts} />
      </div>
      <footer className="flex justify-end gap-2 border-line border-t px-5 py-3">
        <QuorviSecondaryButton onClick={onCancel}>Cancelar</QuorviSecondaryButton>
        <QuorviPrimaryButton
          onClick={() => onApply({ imageCrop: crop })}
          data-premium-builder-image-editor-apply="true"
        >
          Aplicar encuadre
        </QuorviPrimaryButton>
      </footer>
    </div>
  );
}
