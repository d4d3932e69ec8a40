/*
 * Renders two hidden file inputs, the photo editor, and a question that appears when the editor is
 * cancelled while more photos wait. `usePhotoIntake` owns the queue: it clicks the inputs through
 * their refs, gets the chosen files back through `receive`, and decides through `adjusted` what
 * the editor shows. Saving hands the edited data URL to `apply`, which then opens the next waiting
 * file. Only the visibility of the question is kept here.
 */
import { type ChangeEvent, type RefObject, useState } from "react";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { componentPhotoExportPreset, productPhotoExportPreset } from "../../../ui/images/canvasExport";
import { LogoEditorModal } from "../../../ui/images/LogoEditorModal";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { usePhotoIntake } from "./usePhotoIntake";

/**
 * Taken from what the hook returns, so a field changed in `dialogs` there is checked here by the
 * compiler.
 */
type PhotoIntakeDialogsProps = ReturnType<typeof usePhotoIntake>["dialogs"];

export function PhotoIntakeDialogs(props: PhotoIntakeDialogsProps) {
  const { subject, photoAspectRatio, pickers, receive, adjusted, isReading, waitingCount, apply, skip, close } = props;
  const [isAsking, setIsAsking] = useState(false);
  // Closes the question before the action runs. After `skip` the next photo opens in the same
  // editor, and the question would otherwise still cover it.
  const answer = (act: () => unknown) => () => {
    setIsAsking(false);
    act();
  };
  return (
    <>
      <PhotoPicker pickerRef={pickers.upload} multiple receive={receive} />
      <PhotoPicker pickerRef={pickers.camera} capture="environment" receive={receive} />
      <LogoEditorModal
        {...(subject === "component" ? componentPhotoExportPreset : productPhotoExportPreset)}
        editor={adjusted}
        title="Ajustar foto"
        saveLabel="Usar foto"
        allowBackgroundControls={false}
        allowTextControls
        frameAspectRatio={photoAspectRatio}
        busy={isReading}
        onSave={({ dataUrl }) => apply(dataUrl)}
        onCancel={() => (waitingCount ? setIsAsking(true) : close())}
      />
      {isAsking && (
        <CancelPhotoDialog
          waitingCount={waitingCount}
          skip={answer(skip)}
          cancelAll={answer(close)}
          goBack={() => setIsAsking(false)}
        />
      )}
    </>
  );
}

interface PhotoPickerProps {
  pickerRef: RefObject<HTMLInputElement | null>;
  multiple?: boolean;
  capture?: "environment";
  receive: (files: File[]) => unknown;
}

function PhotoPicker({ pickerRef, receive, ...input }: PhotoPickerProps) {
  const take = ({ target }: ChangeEvent<HTMLInputElement>) => {
    // Copied before the field is emptied, because `target.files` belongs to the input and loses
    // its files with it. A missing list becomes an empty array, for which `receive` opens nothing.
    const files = [...(target.files ?? [])];
    // The field is emptied, so that the same file can be chosen again.
    target.value = "";
    receive(files);
  };
  return <input ref={pickerRef} type="file" accept="image/*" hidden onChange={take} {...input} />;
}

interface CancelPhotoDialogProps {
  /**
   * Leaves out the photo in the editor: with three chosen and the first one open, this is 2.
   */
  waitingCount: number;
  skip: () => void;
  cancelAll: () => void;
  goBack: () => void;
}

function CancelPhotoDialog({ waitingCount, skip, cancelAll, goBack }: CancelPhotoDialogProps) {
  const photos = waitingCount === 1 ? "foto pendiente" : "fotos pendientes";
  // Dismissing the modal counts as going back, so it discards no photo.
  return (
    <QuorviModal
      isOpen
      title="Cancelar foto"
      zIndex="z-[700]"
      maxWidth="sm:max-w-md"
      bodyClassName="flex flex-col gap-2"
      onClose={goBack}
    >
      <p className="mb-2 text-muted">
        Aun quedan {waitingCount} {photos} por ajustar.
      </p>
      <QuorviPrimaryButton onClick={skip}>Cancelar solo esta foto y continuar</QuorviPrimaryButton>
      <QuorviSecondaryButton onClick={cancelAll}>Cancelar todas las fotos</QuorviSecondaryButton>
      <QuorviSecondaryButton onClick={goBack}>Volver al editor</QuorviSecondaryButton>
    </QuorviModal>
  );
}
