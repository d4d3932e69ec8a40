/*
 * Lets somebody choose, photograph or drop an invoice file, then starts its reading and shows
 * progress, errors and completion. The reading hook owns the file and its status, and the three
 * ways of supplying a file all end in its `choose`. The card itself only keeps the chosen
 * direction, which is passed along when the reading starts. A finished draft leaves through
 * `onDraftReady`.
 */
import { Camera, FolderOpen, Upload } from "lucide-react";
import { useMemo, useState } from "react";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { useFileChooser } from "../../ui/controls/useFileChooser";
import { createInvoiceAnalyzer } from "../invoiceReader/invoiceReader";
import { type InvoiceDirection, invoiceDirections, invoiceInputFormats } from "../invoiceReader/limits";
import { invoiceOcrAssets } from "../invoiceReader/ocrAdapters";
import { ChosenFile } from "./capture/ChosenFile";
import { OfflineReadingNote } from "./capture/OfflineReadingNote";
import { useFileDrop } from "./capture/useFileDrop";
import { type InvoiceReaderService, type InvoiceReadingOptions, useInvoiceReading } from "./capture/useInvoiceReading";
import { useReaderReadiness } from "./capture/useReaderReadiness";
import { MovementSelect } from "./MovementSelect";
import { applyRestaurantWording, invoiceCaptureWording } from "./scannerTexts";

interface InvoiceCaptureCardProps extends Partial<InvoiceReadingOptions> {
  /** The direction with which a new invoice is read. */
  direction?: InvoiceDirection;
  /**
   * Told when somebody picks another direction. The card keeps the choice itself, so it also works
   * without this callback.
   */
  onDirectionChange?: (direction: InvoiceDirection) => void;
  /**
   * Blocks choosing, removing and reading a file. A reading that is already running can still be
   * cancelled.
   */
  disabled?: boolean;
  /**
   * Like the factory, this should be the same object on each render: another one creates a new
   * reader.
   */
  ocrAssets?: typeof invoiceOcrAssets;
  /** Creates the reader. Pass the same function on each render, since a new one cancels the current reading. */
  serviceFactory?: (options: { ocrAssets: typeof invoiceOcrAssets }) => InvoiceReaderService;
  /**
   * Changes the wording only, including that of progress labels and errors that come from the
   * reader.
   */
  restaurantMode?: boolean;
}

/** Takes a supplier's invoice as a file or a photo and reads it. Nothing is saved here. */
export function InvoiceCaptureCard({
  direction = invoiceDirections.INBOUND,
  onDirectionChange,
  existingFingerprints = [],
  onDraftReady,
  onError,
  disabled = false,
  ocrAssets = invoiceOcrAssets,
  serviceFactory = createInvoiceAnalyzer,
  restaurantMode = false,
}: InvoiceCaptureCardProps) {
  const texts = invoiceCaptureWording(restaurantMode);
  // `given` is the prop on which the choice is based. If the prop is INBOUND and somebody picks
  // another direction, `given` stays INBOUND and the choice survives further renders.
  const [chosen, setChosen] = useState({ given: direction, direction });
  // A changed prop overrules the choice. Setting state while rendering makes React render again at
  // once, without showing the old direction; the condition is false by then, which prevents a
  // loop.
  if (chosen.given !== direction) setChosen({ given: direction, direction });

  const service = useMemo(() => serviceFactory({ ocrAssets }), [serviceFactory, ocrAssets]);
  // `isNative` is tested below both for being true and for being exactly false. While it is
  // neither, no camera button and no offline note appear.
  const { isNative, offline } = useReaderReadiness(service);
  const reading = useInvoiceReading(service, { existingFingerprints, onDraftReady, onError });
  const { file, status, error, progress } = reading;
  const isReading = status === "analyzing";
  const isComplete = status === "complete";
  // Completion isn't part of the lock: another file can still be dropped, or the finished one
  // removed, while the camera and the read button are off.
  const isLocked = disabled || isReading;
  // The second argument turns dropping off while locked, so a file dropped during a reading
  // doesn't replace the one being read.
  const { isOver, dropTarget } = useFileDrop(reading.choose, !isLocked);
  // The hook supplies a hidden part and a trigger: `files.input` must be rendered for
  // `files.chooseFile` to have something to open. Both inputs therefore stay in the drop area even
  // when a file is shown there.
  const files = useFileChooser({
    label: "Seleccionar factura",
    accept: invoiceInputFormats.input,
    disabled: isLocked,
    onChoose: reading.choose,
  });
  // A separate input, since `capture` asks a phone for its rear camera directly, which would get
  // in the way of choosing a PDF or XML.
  const camera = useFileChooser({
    label: "Tomar foto de la factura",
    accept: "image/*",
    capture: "environment",
    disabled: isLocked || isComplete,
    onChoose: reading.choose,
  });
  // Built once for two places: a section of its own when native, and otherwise beside the file
  // button, where it disappears once a file is chosen.
  const cameraButton = (
    <QuorviSecondaryButton icon={Camera} disabled={isLocked || isComplete} onClick={camera.chooseFile}>
      Foto máxima calidad
    </QuorviSecondaryButton>
  );

  // An empty progress label falls back to the general text, and a total of 0 hides the count. A
  // reader that reports page 5 of 3 is shown as "3 de 3".
  return (
    <section className="mx-auto flex w-full max-w-2xl flex-col gap-4">
      <header>
        <h2 className="font-semibold">{texts.title}</h2>
        <p className="text-muted">{texts.description}</p>
      </header>
      <MovementSelect
        texts={texts}
        value={chosen.direction}
        disabled={isLocked}
        onChange={(changed) => {
          // Keeps the current prop as `given`. If the parent then passes the new direction back,
          // the check above resets the state to that same value, so nothing is lost.
          setChosen({ given: direction, direction: changed });
          onDirectionChange?.(changed);
        }}
      />
      {isNative && (
        <div className="flex flex-col gap-3 rounded-card border border-line p-4">
          <div>
            <h3 className="font-medium">Captura de alta calidad</h3>
            <p className="text-muted text-small">
              Usa la cámara principal, buena luz y mantén la factura completamente enfocada.
            </p>
          </div>
          {cameraButton}
        </div>
      )}
      <div
        {...dropTarget}
        className={`rounded-card border border-dashed p-4 ${isOver ? "border-ink bg-surface-2" : "border-line"}`}
      >
        {files.input}
        {camera.input}
        {file ? (
          <ChosenFile file={file} canRemove={!isLocked} onRemove={reading.remove} />
        ) : (
          <div className="flex flex-col items-center gap-4 py-4 text-center">
            <Upload size={21} aria-hidden className="text-muted" />
            <div>
              <p className="font-medium">{texts.dropPrompt}</p>
              <p className="text-muted text-small">XML, ZIP, PDF, JPEG, PNG o WebP · máximo 10 páginas y 12 MB</p>
            </div>
            <div className="grid w-full gap-2 sm:w-auto sm:grid-flow-col">
              {isNative === false && cameraButton}
              <QuorviSecondaryButton icon={FolderOpen} disabled={isLocked} onClick={files.chooseFile}>
                Elegir archivo
              </QuorviSecondaryButton>
            </div>
          </div>
        )}
      </div>
      {isReading && (
        <p role="status" className="text-muted">
          {applyRestaurantWording(progress.label, restaurantMode) || texts.processingLabel}
          {progress.total > 0 && ` · ${Math.min(progress.current, progress.total)} de ${progress.total}`}
        </p>
      )}
      {error && (
        <p role="alert" className="rounded-control bg-bad-ground px-3 py-2 text-bad">
          {applyRestaurantWording(error, restaurantMode)}
        </p>
      )}
      <QuorviPrimaryButton
        disabled={!file || disabled || isComplete}
        loading={isReading}
        onClick={() => reading.read(chosen.direction, texts.preparingLabel)}
      >
        {isReading ? texts.processingLabel : isComplete ? texts.completeLabel : texts.reviewAction}
      </QuorviPrimaryButton>
      {isReading && <QuorviSecondaryButton onClick={reading.cancel}>Cancelar lectura</QuorviSecondaryButton>}
      {isNative === false && <OfflineReadingNote offline={offline} />}
    </section>
  );
}
