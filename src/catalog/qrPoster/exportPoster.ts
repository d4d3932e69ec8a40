import { readBlobAsBase64 } from "../../core/native/fileContents";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import { saveBlobFileToDownloads } from "../../core/native/nativeFileDownloads";
import { printNativeHtml } from "../../core/native/printing";
import { shareFile } from "../../core/native/shareFile";
import { slugifyKeepingCase } from "../../core/rules/text";
import { type CopiedImage, copyImage } from "../../ui/images/copyImage";
import { getPayloadBlob } from "../../ui/images/imagePayload";

/**
 * A poster to copy, share, save or print. Each of these functions returns the message for the person, which is empty if
 * they cancelled.
 */
export interface PosterFile extends CopiedImage {
  restaurantMode: boolean;
}

export const buildCatalogQrFileName = (name: string): string =>
  `QR-catalogo-${slugifyKeepingCase(name, 48) || "Quorvi"}.png`;

/**
 * Copies the poster to the clipboard. If that isn't possible, it is shared or saved. Call it directly from the click,
 * like `copyImage`.
 */
export async function copyCatalogQr(poster: PosterFile): Promise<string> {
  if (await copyImage(poster)) return "QR copiado como imagen PNG. ¿Deseas guardarlo también en Descargas?";
  const outcome = await shareCatalogQrFile(poster);
  if (outcome === "shared") return "QR listo como imagen PNG. ¿Deseas guardar una copia en Descargas?";
  if (outcome === "cancelled") return "";
  if (await saveCatalogQrFile(poster)) return SAVED;
  throw new Error("catalog-qr-image-clipboard-unsupported");
}

const SHARE_ANSWERS = {
  shared: "QR compartido como imagen PNG. También puedes guardar una copia en Descargas.",
  cancelled: "",
  unavailable: "Este sistema no permite compartir archivos directamente. Puedes guardar el PNG en Descargas.",
};

export async function shareCatalogQr(poster: PosterFile): Promise<string> {
  try {
    return SHARE_ANSWERS[await shareCatalogQrFile(poster)];
  } catch {
    return "No se pudo abrir el panel para compartir. Puedes guardar el PNG en Descargas.";
  }
}

async function shareCatalogQrFile({ image, filename, restaurantMode }: PosterFile) {
  const texts = restaurantMode
    ? {
        title: "QR del menú público",
        text: "Escanea este QR y abre nuestro menú.",
        dialogTitle: "Compartir QR del menú",
      }
    : {
        title: "QR del catálogo",
        text: "Escanea este QR para abrir nuestro catálogo.",
        dialogTitle: "Compartir QR del catálogo",
      };
  return shareFile({ file: getPayloadBlob(await image), filename, ...texts });
}

const SAVED = "QR guardado correctamente en Descargas.";

export async function saveCatalogQr(poster: PosterFile): Promise<string> {
  const isSaved = await saveCatalogQrFile(poster).catch(() => false);
  return isSaved ? SAVED : "No se pudo guardar el QR. Revisa los permisos de descarga e intenta de nuevo.";
}

async function saveCatalogQrFile({ image, filename, restaurantMode }: PosterFile): Promise<boolean> {
  const { saved } = await saveBlobFileToDownloads({
    filename,
    blob: getPayloadBlob(await image),
    mimeType: "image/png",
    notificationTitle: "QR guardado",
    notificationBody: `Quorvi guardó el QR ${restaurantMode ? "del menú público" : "del catálogo"} en Descargas.`,
  });
  return saved;
}

/** Prints the poster. Call it directly from the click, because browsers don't open a window later. */
export async function printCatalogQr({ image }: PosterFile, name: string): Promise<string> {
  // The Android application can't open other windows, but prints in its own way.
  const printWindow = isQuorviNativeAndroid() ? undefined : window.open("", "_blank");
  if (printWindow === null) {
    return "El navegador bloqueó la ventana de impresión. Permite ventanas emergentes e intenta de nuevo.";
  }
  try {
    if (printWindow) printWindow.opener = null;
    const jobName = `QR · ${name}`;
    const page = printWindow?.document ?? document.implementation.createHTMLDocument();
    const picture = addPosterToPage(page, jobName, await readBlobAsBase64(getPayloadBlob(await image)));
    if (printWindow) {
      await picture.decode();
      printWindow.focus();
      printWindow.print();
    } else {
      const html = `<!doctype html>${page.documentElement.outerHTML}`;
      const answer = await printNativeHtml({ html, jobName, paperSize: "letter" });
      if (!answer?.opened) throw new Error("no-printer");
    }
    return "";
  } catch {
    printWindow?.close();
    return "No se pudo preparar la impresión del QR. Guarda el PNG e imprime esa copia.";
  }
}

/** Builds the page from elements, because a store's name may contain text that would be read as markup. */
function addPosterToPage(page: Document, title: string, base64Content: string): HTMLImageElement {
  page.title = title;
  page.body.style.margin = "0";
  const picture = page.createElement("img");
  picture.alt = "Código QR";
  picture.src = `data:image/png;base64,${base64Content}`;
  Object.assign(picture.style, { display: "block", width: "min(92vw, 720px)", margin: "24px auto" });
  page.body.append(picture);
  return picture;
}
