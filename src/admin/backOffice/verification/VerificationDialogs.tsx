import { type ReactNode, useState } from "react";
import { useIdentityPhoto } from "../../../catalog/settings/useIdentityPhoto";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviTextArea } from "../../../ui/controls/QuorviFields";
import { QuorviLoadingSpinner } from "../../../ui/controls/QuorviLoadingSpinner";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { FormDialog } from "../../../ui/modal/FormDialog";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { type VerificationDocuments, type VerificationPhoto, verificationPhotos } from "./verificationDocuments";

interface DocumentsDialogProps {
  documents: VerificationDocuments;
  isDeciding: boolean;
  onApprove: () => unknown;
  onReject: () => void;
  onClose: () => void;
}

/** Shows the photos with which a store's owner proves their identity. */
export function DocumentsDialog({ documents, isDeciding, onApprove, onReject, onClose }: DocumentsDialogProps) {
  return (
    <QuorviModal
      isOpen
      onClose={isDeciding ? undefined : onClose}
      title="Documentos de verificacion"
      maxWidth="sm:max-w-3xl"
      mobileFull
    >
      <div className="flex flex-col gap-4">
        <div className="grid gap-3 sm:grid-cols-3">
          {verificationPhotos.map(({ key, label }) => (
            <figure key={key} className="flex flex-col gap-1">
              <PhotoTile photo={documents[key]} label={label} />
              <figcaption className="text-small">{label}</figcaption>
            </figure>
          ))}
        </div>
        <p className="max-w-prose text-muted text-small">
          Revisa que los documentos sean legibles y correspondan a la persona solicitante antes de habilitar el
          catalogo.
        </p>
        <ModalActions>
          <QuorviSecondaryButton disabled={isDeciding} onClick={onReject}>
            Negar verificacion
          </QuorviSecondaryButton>
          <QuorviPrimaryButton loading={isDeciding} onClick={onApprove}>
            Aprobar y habilitar catalogo
          </QuorviPrimaryButton>
        </ModalActions>
      </div>
    </QuorviModal>
  );
}

function PhotoTile({ photo, label }: { photo: VerificationPhoto; label: string }) {
  const loaded = useIdentityPhoto(photo.path);
  const address = loaded || (loaded === "" && photo.earlierAddress);
  const shape = "aspect-4/3 w-full rounded-control border border-line bg-surface-2";
  if (!address) {
    return (
      <div className={`${shape} grid place-items-center text-muted text-small`}>
        {loaded === undefined ? <QuorviLoadingSpinner size={28} /> : photo.path ? "No se pudo cargar" : "Sin imagen"}
      </div>
    );
  }
  const picture = (
    <img src={address} alt={label} loading="lazy" referrerPolicy="no-referrer" className={`${shape} object-contain`} />
  );
  // An address from an older record was written by the store and can lead anywhere, so it isn't offered as a link.
  if (!loaded) return picture;
  return (
    <a href={loaded} target="_blank" rel="noopener noreferrer" aria-label={`Abrir ${label}`}>
      {picture}
    </a>
  );
}

interface DecisionDialogProps {
  isDeciding: boolean;
  onClose: () => void;
}

interface RejectDialogProps extends DecisionDialogProps {
  onReject: (reason: string) => unknown;
  showNotification: ShowNotification;
}

export function RejectDialog({ onReject, showNotification, ...dialog }: RejectDialogProps) {
  const submit = (reason: string) => {
    if (reason.trim()) return onReject(reason);
    showNotification("Escribe una justificacion para rechazar la verificacion", "error");
  };
  return (
    <ReasonDialog
      {...dialog}
      title="Rechazar verificacion"
      submitLabel={dialog.isDeciding ? "Rechazando..." : "Rechazar"}
      placeholder="Ejemplo: la foto no es legible o no coincide con el documento."
      onSubmit={submit}
    >
      <p className="text-muted">Escribe el motivo que vera la tienda para corregir el envio de documentos.</p>
    </ReasonDialog>
  );
}

interface BlockDialogProps extends DecisionDialogProps {
  onBlock: (reason: string) => unknown;
}

/** Asks for the reason. If it is empty, the store reads a general one. */
export const BlockDialog = ({ onBlock, ...dialog }: BlockDialogProps) => (
  <ReasonDialog
    {...dialog}
    title="Bloquear catalogo publico"
    submitLabel={dialog.isDeciding ? "Bloqueando..." : "Bloquear catalogo"}
    placeholder="Motivo para la tienda. Ejemplo: reporte de abuso, posible fraude o revision de seguridad."
    onSubmit={onBlock}
  >
    <p className="rounded-control bg-warn-ground px-3 py-2 text-warn">
      El catalogo dejara de estar disponible publicamente y la tienda vera una solicitud de identificacion para
      continuar.
    </p>
  </ReasonDialog>
);

interface ReasonDialogProps extends DecisionDialogProps {
  title: string;
  submitLabel: string;
  placeholder: string;
  onSubmit: (reason: string) => unknown;
  children: ReactNode;
}

/** Asks for a text that the store will read. */
function ReasonDialog({ isDeciding, onClose, placeholder, onSubmit, children, ...dialog }: ReasonDialogProps) {
  const [reason, setReason] = useState("");
  return (
    <FormDialog
      {...dialog}
      maxWidth="sm:max-w-md"
      isSaving={isDeciding}
      hideCloseButton={isDeciding}
      isDangerous
      onSubmit={() => onSubmit(reason)}
      onClose={() => !isDeciding && onClose()}
    >
      {children}
      <QuorviTextArea
        label="Motivo"
        rows={4}
        value={reason}
        disabled={isDeciding}
        placeholder={placeholder}
        onChange={({ target }) => setReason(target.value)}
      />
    </FormDialog>
  );
}
