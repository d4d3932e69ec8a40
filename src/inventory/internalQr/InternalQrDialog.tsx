/*
 * Renders a modal with the goods' label, the code as a QR picture and the same code as readable
 * text. Its two buttons hand code and label to the picture module, which draws its own picture and
 * answers with a message and a type, and both handlers pass that answer on to showNotification.
 * Neither handler closes the dialog. The owner closes it by no longer rendering it after onClose,
 * since isOpen is constantly true.
 */
import { Copy, Download } from "lucide-react";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { createQrCodeSvgDataUrl } from "../../ui/qrCode/createQrCodeSvgDataUrl";
import type { FormStore } from "../editor/form/formStore";
import { copyInternalQr, downloadInternalQr, type InternalQr } from "./internalQrPicture";

interface InternalQrDialogProps extends InternalQr, Pick<FormStore, "showNotification"> {
  onClose: () => void;
}

/** Shows the code in a form that can be scanned, to print it or to send it to the person who prints. */
export function InternalQrDialog({ code, label, showNotification, onClose }: InternalQrDialogProps) {
  const copy = async () => {
    // Nothing may be awaited before this call, because the copying has to start while the click is
    // still being handled.
    const { message, type } = await copyInternalQr({ code, label });
    showNotification(message, type);
  };
  const download = async () => {
    const { message, type } = await downloadInternalQr({ code, label });
    showNotification(message, type);
  };
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title="Codigo QR interno"
      maxWidth="sm:max-w-sm"
      backLayerId="inventory:internal-qr"
      backLayerLabel="Codigo QR interno"
      bodyClassName="flex flex-col gap-4"
    >
      <figure className="flex flex-col items-center gap-2 text-center">
        <p className="font-medium text-input">{label}</p>
        <img
          src={createQrCodeSvgDataUrl(code)}
          alt="QR interno"
          className="size-60 rounded-control border border-line"
        />
        <figcaption className="break-all font-mono text-small">{code}</figcaption>
      </figure>
      <ModalActions>
        <QuorviSecondaryButton icon={Copy} onClick={copy}>
          Copiar QR
        </QuorviSecondaryButton>
        <QuorviPrimaryButton icon={Download} onClick={download}>
          Descargar
        </QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}
