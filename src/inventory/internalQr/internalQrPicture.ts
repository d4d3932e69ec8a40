import { isNativeFileSaveCancelled } from "../../core/native/fileErrors";
import { saveBlobFileToDownloads } from "../../core/native/nativeFileDownloads";
import { slugifyStoreName } from "../../core/rules/codes";
import { writeClipboardText } from "../../ui/feedback/clipboard";
import { createQrCodeSvgDataUrl } from "../../ui/qrCode/createQrCodeSvgDataUrl";

/** An internal code, and the name of what it stands on. */
export interface InternalQr {
  code: string;
  label: string;
}

interface Outcome {
  message: string;
  type: "success" | "info" | "error";
}

const PICTURE_SIZE = 768;

async function renderInternalQrPng(code: string): Promise<Blob> {
  const image = new Image();
  image.src = createQrCodeSvgDataUrl(code);
  await image.decode().catch(() => {
    throw new Error("qr-image-load-failed");
  });
  const canvas = document.createElement("canvas");
  canvas.width = PICTURE_SIZE;
  canvas.height = PICTURE_SIZE;
  const context = canvas.getContext("2d");
  if (context) {
    context.fillStyle = "#fff";
    context.fillRect(0, 0, PICTURE_SIZE, PICTURE_SIZE);
    context.drawImage(image, 0, 0, PICTURE_SIZE, PICTURE_SIZE);
  }
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/png"));
  if (!picture?.size) throw new Error("qr-blob-empty");
  return picture;
}

/** As a picture, or as a text where the clipboard takes no pictures. */
export async function copyInternalQr({ code }: InternalQr): Promise<Outcome> {
  try {
    // Some browsers only copy during the click, and so get the picture before it is there.
    await navigator.clipboard.write([new ClipboardItem({ "image/png": renderInternalQrPng(code) })]);
    return { message: "QR copiado como imagen", type: "success" };
  } catch {
    return writeClipboardText(code).then(
      () => ({ message: "Codigo QR copiado como texto", type: "success" }),
      () => ({ message: "No se pudo copiar el QR", type: "error" }),
    );
  }
}

export async function downloadInternalQr({ code, label }: InternalQr): Promise<Outcome> {
  const filename = `quorvi-qr-${slugifyStoreName(label)}-${slugifyStoreName(code)}.png`;
  try {
    const { saved } = await saveBlobFileToDownloads({
      filename,
      blob: await renderInternalQrPng(code),
      mimeType: "image/png",
      notificationTitle: "Codigo QR guardado",
      notificationBody: `${filename} quedo guardado en Descargas.`,
      notify: false,
    });
    if (!saved) throw new Error("internal-qr-download-failed");
    return { message: "Codigo QR guardado en Descargas.", type: "success" };
  } catch (error) {
    if (isNativeFileSaveCancelled(error)) return { message: "Descarga cancelada.", type: "info" };
    console.error("Internal QR download failed:", error);
    return { message: "No se pudo descargar el codigo QR.", type: "error" };
  }
}
