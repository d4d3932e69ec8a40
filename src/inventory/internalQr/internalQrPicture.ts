/*
 * Turns an internal code into a picture and puts it on the clipboard or among the downloads. Both
 * ways share the drawing and the file name. When drawing, copying or saving is rejected, the
 * caller gets an Outcome with a message to show instead of an exception.
 */
import { isNativeFileSaveCancelled } from "../../core/native/fileErrors";
import { saveBlobFileToDownloads } from "../../core/native/nativeFileDownloads";
import { slugifyStoreName } from "../../core/rules/codes";
import { writeClipboardText } from "../../ui/feedback/clipboard";
import { getPen } from "../../ui/images/canvasPen";
import { copyImage } from "../../ui/images/copyImage";
import { encodeCanvas, getPayloadBlob, type ImagePayload } from "../../ui/images/imagePayload";
import { loadImage } from "../../ui/images/loadImage";
import { createQrCodeSvgDataUrl } from "../../ui/qrCode/createQrCodeSvgDataUrl";

/** An internal code, and the name of the goods that carry it. */
export interface InternalQr {
  code: string;
  label: string;
}

interface Outcome {
  message: string;
  type: "success" | "info" | "error";
}

const PICTURE_SIZE = 768;

async function drawInternalQr(code: string): Promise<ImagePayload> {
  const image = await loadImage(createQrCodeSvgDataUrl(code));
  const canvas = document.createElement("canvas");
  canvas.width = PICTURE_SIZE;
  canvas.height = PICTURE_SIZE;
  const pen = getPen(canvas);
  // A new canvas is transparent, so the white ground has to be painted before the code is drawn
  // over it.
  pen.fillStyle = "#fff";
  pen.fillRect(0, 0, PICTURE_SIZE, PICTURE_SIZE);
  pen.drawImage(image, 0, 0, PICTURE_SIZE, PICTURE_SIZE);
  return encodeCanvas(canvas, "internal-qr");
}

/**
 * Copies the code as a picture, or as a text if the clipboard doesn't accept pictures. Like `copyImage`, it must be
 * called directly while a click is handled.
 */
export async function copyInternalQr({ code, label }: InternalQr): Promise<Outcome> {
  // The drawing is passed on as a promise that isn't awaited, so copyImage is called while the
  // click is still being handled. Awaiting it here would delay that call.
  const picture = { image: drawInternalQr(code), filename: getFilename({ code, label }) };
  // A rejection counts like false, and both lead to the attempt to copy the code as text.
  if (await copyImage(picture).catch(() => false)) return { message: "QR copiado como imagen", type: "success" };
  return writeClipboardText(code).then(
    () => ({ message: "Codigo QR copiado como texto", type: "success" }),
    () => ({ message: "No se pudo copiar el QR", type: "error" }),
  );
}

export async function downloadInternalQr(qr: InternalQr): Promise<Outcome> {
  const filename = getFilename(qr);
  try {
    const { saved } = await saveBlobFileToDownloads({
      filename,
      blob: getPayloadBlob(await drawInternalQr(qr.code)),
      mimeType: "image/png",
      notificationTitle: "Codigo QR guardado",
      notificationBody: `${filename} quedo guardado en Descargas.`,
      notify: false,
    });
    // A save that ends without a file but doesn't throw is sent to the catch below, so that it is
    // reported as a failure and not as a success.
    if (!saved) throw new Error("internal-qr-download-failed");
    return { message: "Codigo QR guardado en Descargas.", type: "success" };
  } catch (error) {
    // A cancelled save is the user's choice, so it is told as information and isn't logged.
    if (isNativeFileSaveCancelled(error)) return { message: "Descarga cancelada.", type: "info" };
    console.error("Internal QR download failed:", error);
    return { message: "No se pudo descargar el codigo QR.", type: "error" };
  }
}

/**
 * Being a const, this is set only once the module has run to its end. The functions above may use
 * it because they are called later.
 */
const getFilename = ({ code, label }: InternalQr) =>
  `quorvi-qr-${slugifyStoreName(label)}-${slugifyStoreName(code)}.png`;
