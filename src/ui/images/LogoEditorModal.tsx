/*
 * Shows a modal in which a picture is fitted into a frame, tinted and written on, and then
 * exported within a byte budget. Changes to the picture go through one edit history, whose present
 * state feeds both the canvas and the controls; undo and redo are steps on that same history.
 * Saving takes the pixels of the canvas on the screen, adds the text on a copy, and hands the data
 * URL to the owner. The modal doesn't close itself after that: it stays until the owner takes the
 * record away.
 */
import "./logoEditor.css";
import { Redo2, Undo2 } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { normalizeHexColor } from "../../core/rules/colours";
import { waitTwoFrames } from "../../core/runtime/busyIndicator";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../controls/QuorviButtons";
import { QuorviLoadingSpinner } from "../controls/QuorviLoadingSpinner";
import { ModalActions } from "../modal/ModalActions";
import { QuorviModal } from "../modal/QuorviModal";
import { exportCanvasWithinBudget, type ImageExportOptions, scaleCanvas } from "./canvasExport";
import { continueStep, type EditHistory, edit, redo, startHistory, undo } from "./editHistory";
import { LogoCanvas } from "./LogoCanvas";
import { LogoEditorControls, type LogoEditorState } from "./LogoEditorControls";
import { loadImage } from "./loadImage";
import {
  DEFAULT_TINT,
  type Drawing,
  getLogoBackgroundColor,
  getLogoFrameSize,
  type PhotoAspectRatio,
} from "./logoFrame";
import { drawProductPhotoText } from "./photoText/drawProductPhotoText";
import { ProductPhotoTextFrame } from "./photoText/ProductPhotoTextFrame";
import type { ProductPhotoText } from "./photoText/productPhotoText";

export interface LogoEditorSource {
  /** The picture's address, or the picture itself. */
  src: string | ImageBitmap;
  /**
   * Without one the editor starts on black, not on transparent.
   */
  background?: string;
  tintEnabled?: boolean;
  tintColor?: string;
}

export interface LogoEditorSaveResult {
  /**
   * A PNG, WebP or JPEG, whichever the export settled on; its type stands at the start of the URL.
   */
  dataUrl: string;
  /**
   * Either "transparent" or the chosen colour.
   */
  background: string;
  tintEnabled: boolean;
  tintColor: string;
}

export interface LogoEditorModalProps {
  /** The picture to adjust. A new record starts over; without one the editor is closed. */
  editor: LogoEditorSource | null | undefined;
  /**
   * Not offered while the editor is busy, neither by the modal nor by the button.
   */
  onCancel: () => void;
  /** The editor waits for it, and stays open until the screen takes `editor` away. */
  onSave: (result: LogoEditorSaveResult) => unknown;
  title?: string;
  saveLabel?: string;
  /** The screen is at work with the picture, for example uploading it. */
  busy?: boolean;
  busyLabel?: string;
  /**
   * Counts the picture's own bytes, not the characters of the data URL, which are a third more:
   * 10,240 bytes make about 13,650 characters. It is a goal, since the export gives back a heavier
   * picture when nothing fits.
   */
  maxBytes?: number;
  enableTintControls?: boolean;
  /** Lets people write on the picture. */
  allowTextControls?: boolean;
  /**
   * When false, the ground is transparent whatever the record asks for, and so the export leaves
   * JPEG out.
   */
  allowBackgroundControls?: boolean;
  frameAspectRatio?: PhotoAspectRatio;
  /** The width of the saved picture, in pixels. */
  outputEdge?: number;
  compressionOptions?: ImageExportOptions;
  zIndex?: string;
  backLayerId?: string;
  backLayerPriority?: number;
}

/** Fits a picture into a frame, and gives it back small enough to load at once. */
export function LogoEditorModal({ editor, ...props }: LogoEditorModalProps) {
  // The count serves as the child's key, so that each new record mounts a fresh editor with its
  // own history, picture and error messages. Records are compared by identity: an owner that
  // builds an equal one anew at each render would throw away the edits each time.
  const [opening, setOpening] = useState({ editor, count: 0 });
  // Setting state while rendering makes React start over before it goes on to the child, so a new
  // picture is never shown with the old edits. Closing counts too: a record, null and the same
  // record again give 0, 1 and 2.
  if (opening.editor !== editor) setOpening({ editor, count: opening.count + 1 });
  return editor && <OpenLogoEditor key={opening.count} editor={editor} {...props} />;
}

function OpenLogoEditor({
  editor,
  onCancel,
  onSave,
  title = "Ajustar logo",
  saveLabel = "Usar logo",
  busy = false,
  busyLabel,
  maxBytes = 10_240,
  enableTintControls = false,
  allowTextControls = false,
  allowBackgroundControls = true,
  frameAspectRatio,
  outputEdge,
  compressionOptions,
  zIndex = "z-650",
  backLayerId,
  backLayerPriority,
}: LogoEditorModalProps & { editor: LogoEditorSource }) {
  const canvasRef = useRef<HTMLCanvasElement>(null);
  // The record is read once, when the editor mounts; later records come in through a new key.
  const [history, setHistory] = useState(() => startHistory(readStartingState(editor, enableTintControls)));
  const { image, hasFailed } = useLoadedImage(editor.src);
  const [isSaving, setIsSaving] = useState(false);
  const [hasSaveFailed, setHasSaveFailed] = useState(false);

  // The owner's work and the editor's own save lock it alike. The modal then gets no way to close,
  // and the canvas, text and controls are told to hold still, so the picture can't change while it
  // is exported.
  const isBusy = busy || isSaving;
  const shownBusyLabel = busyLabel || "Procesando...";
  const { scale, offsetX, offsetY, backgroundMode, backgroundColor, tintEnabled, tintColor, photoText } =
    history.present;
  // Also tells the export whether JPEG is ruled out, since that format would lose the transparent
  // parts.
  const isTransparent = !allowBackgroundControls || backgroundMode === "transparent";
  const background = isTransparent ? "transparent" : backgroundColor;

  const save = async () => {
    const canvas = canvasRef.current;
    // A second press during a save does nothing, and neither does one before the picture has
    // loaded.
    if (isBusy || !image || !canvas) return;
    setIsSaving(true);
    setHasSaveFailed(false);
    try {
      // Writing a canvas of up to 720 pixels in width blocks the page, so the wait comes first and
      // gives the busy layer time to appear.
      await waitTwoFrames();
      // Text made of spaces alone counts as none, and the canvas is then exported without a copy.
      const picture = photoText?.text.trim() ? await copyWithText(canvas, photoText) : canvas;
      const dataUrl = await exportCanvasWithinBudget(picture, maxBytes, isTransparent, compressionOptions);
      // Awaited within the same try, so that an owner whose upload rejects gets the same message
      // as a failed export, and the edits are kept for another attempt.
      await onSave({ dataUrl, background, tintEnabled, tintColor });
    } catch {
      setHasSaveFailed(true);
    } finally {
      // Runs after a success too, since the owner may leave the editor open.
      setIsSaving(false);
    }
  };

  return (
    <QuorviModal
      isOpen
      onClose={isBusy ? undefined : onCancel}
      title={title}
      maxWidth="sm:max-w-xl"
      zIndex={zIndex}
      backLayerId={backLayerId}
      backLayerPriority={backLayerPriority}
      bodyClassName="flex flex-col gap-4 [--picture-room:15rem]"
    >
      <div className="quorvi-logo-editor-frame -mx-4 -mt-4 flex items-center justify-center gap-4 bg-surface p-4 pb-2">
        <ProductPhotoTextFrame
          value={photoText}
          onChange={(layer) => setHistory((current) => edit(current, { photoText: layer }))}
          disabled={isBusy}
        >
          <LogoCanvas
            canvasRef={canvasRef}
            image={image}
            look={{ background, scale, offsetX, offsetY, tintColor: tintEnabled ? tintColor : undefined }}
            size={getLogoFrameSize(frameAspectRatio, outputEdge)}
            isBusy={isBusy}
            onPan={(offsets, isFirst) => setHistory((current) => (isFirst ? edit : continueStep)(current, offsets))}
          />
        </ProductPhotoTextFrame>
        <HistoryButtons history={history} onChange={setHistory} isBusy={isBusy} />
        {isBusy && (
          <div className="absolute inset-0 grid place-content-center justify-items-center gap-2 bg-surface/80">
            <QuorviLoadingSpinner />
            <span className="font-medium">{shownBusyLabel}</span>
          </div>
        )}
      </div>
      <LogoEditorControls
        state={history.present}
        onChange={(change) => setHistory((current) => edit(current, change))}
        isBusy={isBusy}
        hasBackground={allowBackgroundControls}
        hasTint={enableTintControls}
        hasText={allowTextControls}
      />
      <p className="text-muted text-small">
        {`Se guarda optimizado para cargar rapido, intentando mantener la mejor calidad posible bajo ${Math.round(maxBytes / 1_024)} KB.`}
      </p>
      <ModalActions>
        {(hasFailed || hasSaveFailed) && (
          <p role="alert" className="col-span-2 rounded-control bg-bad-ground p-3 text-bad">
            {hasFailed
              ? "No se pudo cargar esta imagen para editarla. Intenta seleccionarla de nuevo."
              : "No se pudo guardar la imagen ajustada. Intenta seleccionar la imagen nuevamente."}
          </p>
        )}
        <QuorviSecondaryButton onClick={onCancel} disabled={isBusy}>
          Cancelar
        </QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={save} loading={isBusy} disabled={!image}>
          {isBusy ? shownBusyLabel : saveLabel}
        </QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

function readStartingState(
  { background = "black", tintEnabled = false, tintColor }: LogoEditorSource,
  hasTint: boolean,
): LogoEditorState {
  // A transparent ground still gets #000000 as its colour, so that switching to a coloured one has
  // a value to start from. A tint in the record is dropped when the screen has no tint controls,
  // and the save then reports it as off.
  const ground = getLogoBackgroundColor(background);
  return {
    scale: 1,
    offsetX: 0,
    offsetY: 0,
    backgroundMode: background === "transparent" ? "transparent" : "color",
    backgroundColor: ground === "transparent" ? "#000000" : ground,
    tintEnabled: hasTint && tintEnabled,
    tintColor: normalizeHexColor(tintColor) || DEFAULT_TINT,
    photoText: undefined,
  };
}

/** The picture on the screen stays without it, so that the text can still be moved when the save fails. */
async function copyWithText(canvas: HTMLCanvasElement, photoText: ProductPhotoText): Promise<HTMLCanvasElement> {
  // Scaling to the canvas's own width gives a copy of the same size.
  const copy = scaleCanvas(canvas, canvas.width);
  await drawProductPhotoText(copy, photoText);
  return copy;
}

function useLoadedImage(src: LogoEditorSource["src"]): { image?: Drawing; hasFailed?: boolean } {
  // A bitmap is there from the first render; an address starts with neither picture nor failure.
  const [result, setResult] = useState<ReturnType<typeof useLoadedImage>>(
    typeof src === "string" ? {} : { image: src },
  );
  useEffect(() => {
    // An empty address is never loaded and reports no failure: the save button just stays
    // disabled.
    if (!src || typeof src !== "string") return;
    // Cleared when the editor closes or the address changes, so that a picture arriving late is
    // ignored.
    let isAwaited = true;
    const finish = (outcome: typeof result) => isAwaited && setResult(outcome);
    loadImage(src).then(
      (image) => finish({ image }),
      () => finish({ hasFailed: true }),
    );
    return () => {
      isAwaited = false;
    };
  }, [src]);
  return result;
}

interface HistoryButtonsProps {
  history: EditHistory<LogoEditorState>;
  /**
   * Takes the step itself, not its outcome: `setHistory` receives `undo` or `redo` as an updater
   * and applies it to the newest history.
   */
  onChange: (step: typeof undo<LogoEditorState>) => void;
  isBusy: boolean;
}

function HistoryButtons({ history, onChange, isBusy }: HistoryButtonsProps) {
  const style =
    "grid size-11 place-items-center rounded-control border border-line enabled:hover:border-ink disabled:opacity-40";
  return (
    <fieldset aria-label="Historial de edición de imagen" className="flex flex-col gap-2">
      <button
        type="button"
        title="Deshacer"
        aria-label="Deshacer edición de imagen"
        onClick={() => onChange(undo)}
        disabled={isBusy || !history.past.length}
        className={style}
      >
        <Undo2 size={20} aria-hidden />
      </button>
      <button
        type="button"
        title="Rehacer"
        aria-label="Rehacer edición de imagen"
        onClick={() => onChange(redo)}
        disabled={isBusy || !history.future.length}
        className={style}
      >
        <Redo2 size={20} aria-hidden />
      </button>
    </fieldset>
  );
}
