/*
 * Shows a live poster beside its settings and offers to print, copy, share or save it.
 * `usePosterSettings` supplies the settings, `usePoster` draws them on the canvas, and the export
 * buttons encode that same canvas, so people get the picture they see. Edits flow back from the
 * panel through the settings hook. Sharing and saving are only offered in the notice that appears
 * after another export has returned a message or copying has failed.
 */
import "../../ui/images/logoEditor.css";
import { Copy, Download, Printer, Share2 } from "lucide-react";
import { useState } from "react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { getColorBrightness } from "../../core/rules/colours";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { BottomNotice } from "../../ui/feedback/BottomNotices";
import { encodeCanvas } from "../../ui/images/imagePayload";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { getCatalogQrPosterHeight, POSTER_WIDTH } from "./drawPoster";
import {
  buildCatalogQrFileName,
  copyCatalogQr,
  type PosterFile,
  printCatalogQr,
  saveCatalogQr,
  shareCatalogQr,
} from "./exportPoster";
import { PosterSettingsPanel } from "./PosterSettingsPanel";
import type { CatalogQrSettings } from "./posterSettings";
import { usePoster } from "./usePoster";
import { usePosterSettings } from "./usePosterSettings";

interface CatalogQrModalProps {
  store: StoreRecord;
  restaurantMode: boolean;
  /** The address in the QR code. */
  catalogUrl: string;
  /** Saves the settings for the store's other devices. */
  persistSettings: (settings: CatalogQrSettings) => unknown;
  /**
   * Runs when the copy attempt rejects, for instance because the clipboard, sharing and saving all
   * failed. Cancelling the share panel doesn't count as an error.
   */
  onCopyError: () => void;
  /** The name of the table, for a poster that belongs to one. */
  tableName?: string;
  /** Copies only the address, for people who can't use a picture. */
  onCopyAddress?: () => void;
  /**
   * Runs after the waiting settings have been sent, so the parent may remove the window here.
   */
  onClose: () => void;
}

/** The window with the catalog's QR code as a poster, to be printed or shared. */
export default function CatalogQrModal(props: CatalogQrModalProps) {
  const { store, restaurantMode, catalogUrl, persistSettings, onCopyError, onClose } = props;
  // `||` also replaces an empty name, so the poster has a name to show in either mode.
  const storeName = store.name || (restaurantMode ? "Restaurante" : "Mi tienda");
  const look = usePosterSettings({ store, storeName, persist: persistSettings });
  const { settings } = look;
  // An empty `displayName` means that nobody has chosen one, and the poster follows the store's
  // name. The same result is used for the drawing, the file name and the print job.
  const name = settings.displayName || storeName;
  // Print and Copy stay disabled until `isReady`. A `fault` only hides the canvas with a class;
  // the element stays mounted, so `canvasRef` remains valid for the next drawing.
  const { canvasRef, fault, isReady } = usePoster({ store, catalogUrl, settings, name, restaurantMode });
  // Empty means that no notice is shown.
  const [notice, setNotice] = useState("");

  const { tableName, onCopyAddress } = props;
  // A table name takes precedence over the mode: "Mesa 4" gives "QR de Mesa 4", even though tables
  // also use `restaurantMode`.
  const title = tableName ? `QR de ${tableName}` : restaurantMode ? "QR del menú público" : "QR del catálogo";
  // Both the window's own closing and the "Salir" button must come through here. The order
  // matters: an edit that still waits for its delay is sent before the parent may unmount the
  // window.
  const close = () => {
    look.sendPending();
    onClose();
  };
  // Turns an export function into a click handler. Nothing is awaited before `send` is called,
  // because browsers tie clipboard access and new windows to the click; an `await` above that call
  // could get them refused.
  const exportWith = (send: (poster: PosterFile) => Promise<string>) => async () => {
    if (!canvasRef.current) return;
    // The encoded image is handed over unawaited, and the export functions wait for it themselves
    // once they have used the click.
    const image = encodeCanvas(canvasRef.current, "catalog-qr");
    const message = await send({ image, filename: buildCatalogQrFileName(name), restaurantMode });
    // An empty message, as after a cancelled share or a successful print, leaves an earlier notice
    // in place.
    if (message) setNotice(message);
  };
  return (
    <QuorviModal
      isOpen
      onClose={close}
      title={title}
      maxWidth="sm:max-w-4xl"
      mobileFull
      allowTouchScroll
      backLayerId={restaurantMode ? "catalog:restaurant-public-menu-qr" : "catalog:public-qr"}
      backLayerPriority={920}
      bodyClassName="flex flex-col gap-4 [--picture-room:calc(40dvh+6rem)] md:[--picture-room:1rem]"
    >
      {onCopyAddress && (
        <QuorviSecondaryButton onClick={onCopyAddress} className="sr-only focus:not-sr-only">
          Copiar enlace
        </QuorviSecondaryButton>
      )}
      {restaurantMode && !tableName && (
        <p className="rounded-control bg-surface-2 px-3 py-2 text-muted text-small">
          Para redes/domicilios; este QR no identifica una mesa.
        </p>
      )}
      <div className="flex flex-col gap-4 md:flex-row md:gap-6">
        <div className="quorvi-logo-editor-frame -mt-4 flex min-w-0 flex-col items-center gap-2 bg-surface pt-4 pb-2 max-md:-mx-4 max-md:px-4 md:flex-1 md:self-start">
          <canvas
            ref={canvasRef}
            role="img"
            aria-label={restaurantMode ? title : "QR del catálogo público"}
            width={POSTER_WIDTH}
            height={getCatalogQrPosterHeight(false)}
            className={`max-h-[40dvh] max-w-full rounded-card border border-line md:max-h-none ${fault ? "hidden" : ""}`}
          />
          {fault && (
            <p role="alert" className="w-full rounded-control bg-bad-ground px-3 py-2 text-bad">
              {fault}
            </p>
          )}
          {!isEasyToRead(settings) && (
            <p role="status" className="w-full rounded-control bg-warn-ground px-3 py-2 text-small text-warn">
              Con estos colores muchos celulares no leerán el código. Usa uno oscuro sobre un fondo claro.
            </p>
          )}
        </div>
        <PosterSettingsPanel {...look} restaurantMode={restaurantMode} />
      </div>
      <ModalActions className="mt-auto grid-cols-3!">
        {notice && (
          <BottomNotice
            title="QR listo para usar"
            details={notice}
            closeLabel="Cerrar aviso del QR"
            onClose={() => setNotice("")}
            className="col-span-3 flex-wrap shadow-none!"
          >
            <div className="order-last flex basis-full gap-2 pr-3 pb-1">
              <QuorviSecondaryButton icon={Share2} onClick={exportWith(shareCatalogQr)} className="flex-1">
                Compartir
              </QuorviSecondaryButton>
              <QuorviSecondaryButton icon={Download} onClick={exportWith(saveCatalogQr)} className="flex-1">
                Guardar
              </QuorviSecondaryButton>
            </div>
          </BottomNotice>
        )}
        <QuorviSecondaryButton onClick={close}>Salir</QuorviSecondaryButton>
        <QuorviSecondaryButton
          icon={Printer}
          disabled={!isReady}
          onClick={exportWith((poster) => printCatalogQr(poster, name))}
          className="px-2!"
        >
          Imprimir
        </QuorviSecondaryButton>
        <QuorviPrimaryButton
          icon={Copy}
          disabled={!isReady}
          onClick={() =>
            exportWith(copyCatalogQr)().catch(() => {
              // Only copying needs a catch here, because sharing, saving and printing turn their
              // failures into messages. The notice also brings up the "Guardar" button, which
              // gives the person another way to get the picture.
              onCopyError();
              setNotice("Puedes guardar el PNG en Descargas.");
            })
          }
          className="px-2!"
        >
          Copiar
        </QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

/**
 * The least brightness by which the background must exceed the code. The difference is signed: 200
 * behind 100 just passes, while 100 behind 200 gives -100 and shows the warning, however strong
 * the contrast looks. The warning doesn't disable any export.
 */
const READABLE_CONTRAST = 100;

/** Returns whether the code is easy to scan. Most scanners look for dark squares on a light background. */
const isEasyToRead = ({ backgroundColor, qrColor }: CatalogQrSettings): boolean =>
  getColorBrightness(backgroundColor) - getColorBrightness(qrColor) >= READABLE_CONTRAST;
