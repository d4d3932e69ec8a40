/*
 * Shows how far a new installed application has come and offers the step that a person has to
 * take. What it shows comes from the shared sheet state; the buttons either close the sheet there
 * or call the update functions for installing and retrying. While the work is busy there are no
 * buttons, until the same stage and percentage have stood for 30 seconds. Stages without an entry
 * in the tables of actions and icons fall back to a lone closing button and a plain download icon.
 */
import { CircleAlert, CircleCheck, Download, type LucideIcon, ShieldCheck } from "lucide-react";
import { useEffect, useState } from "react";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";
import { ProgressBar } from "../../ui/feedback/ProgressBar";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import {
  type ApkStage,
  type ApkUpdateSheetState,
  closeApkSheet,
  isBusyStage,
  useApkUpdateSheet,
} from "./apkUpdateSheetState";
import { openApkInstaller, startBinaryUpdate } from "./binaryUpdate";

/** After this time the sheet can be closed: on a dead line, nobody would get to the counter otherwise. */
const STALLED_AFTER_MS = 30_000;

/** Follows a new installed application onto the phone, over whatever screen is open. */
export function ApkUpdateSheet() {
  const sheet = useApkUpdateSheet();
  // The inner component exists only while the sheet is open, so its stall timer starts afresh with
  // each opening.
  return sheet.open ? <OpenSheet sheet={sheet} /> : null;
}

function OpenSheet({ sheet }: { sheet: ApkUpdateSheetState }) {
  const { stage, progress, downloadedBytes, totalBytes } = sheet;
  // Stage and percentage count as a sign of life, the bytes don't: a download that grows within
  // the same percent is still taken for stalled after the time.
  const isStalled = useIsStalled(`${stage} ${progress}`);
  // Decides both over the buttons and over closing the modal itself. A stalled download that is
  // closed is put aside, not ended.
  const canClose = !isBusyStage(stage) || isStalled;
  return (
    <QuorviModal
      isOpen
      hideHeader
      onClose={canClose ? closeApkSheet : undefined}
      backLayerLabel="Actualizar Quorvi"
      zIndex="z-[690]"
      maxWidth="sm:max-w-md"
    >
      <div data-quorvi-apk-update-sheet="true" className="flex flex-col gap-4 pt-2">
        <div className="flex items-center gap-3">
          <StageIcon stage={stage} />
          <div>
            <p className="text-caption text-muted">Actualizacion directa</p>
            <h2 className="font-semibold text-title">Actualizar Quorvi</h2>
          </div>
        </div>
        <p role={stage === "error" ? "alert" : "status"}>{describeStage(sheet)}</p>
        {stage === "downloading" && (
          <div className="flex flex-col gap-2">
            <div className="flex justify-between text-muted text-small tabular-nums">
              <span>
                {formatMegabytes(downloadedBytes)} de {formatMegabytes(totalBytes)}
              </span>
              <span>{progress}%</span>
            </div>
            <ProgressBar
              label="Progreso de la descarga"
              percent={progress}
              className="h-1.5 rounded-full bg-surface-2"
            />
          </div>
        )}
        {canClose && <SheetButtons stage={stage} />}
      </div>
    </QuorviModal>
  );
}

function SheetButtons({ stage }: { stage: ApkStage }) {
  // None while busy or installing. The closing button then takes both columns.
  const action = ACTIONS[stage];
  return (
    <ModalActions>
      <QuorviSecondaryButton onClick={closeApkSheet} className={action ? "" : "col-span-2"}>
        {stage === "error" ? "Cerrar" : "Luego"}
      </QuorviSecondaryButton>
      {action && <QuorviPrimaryButton onClick={action.run}>{action.label}</QuorviPrimaryButton>}
    </ModalActions>
  );
}

/**
 * Granting the permission and installing go through the same call; only the label differs. An
 * error begins the whole update anew.
 */
const ACTIONS: Partial<Record<ApkStage, { label: string; run: () => Promise<unknown> }>> = {
  permission: { label: "Abrir ajustes", run: openApkInstaller },
  ready: { label: "Instalar", run: openApkInstaller },
  error: { label: "Reintentar", run: startBinaryUpdate },
};

/**
 * Covers the stages where something waits for a person.
 */
const ICONS: Partial<Record<ApkStage, { icon: LucideIcon; colours: string }>> = {
  error: { icon: CircleAlert, colours: "bg-bad-ground text-bad" },
  permission: { icon: ShieldCheck, colours: "bg-warn-ground text-warn" },
  ready: { icon: CircleCheck, colours: "bg-good-ground text-good" },
};

function StageIcon({ stage }: { stage: ApkStage }) {
  // These stages have work under way or wait for Android's own dialog. Of those that remain, only
  // "idle" has no icon of its own and gets the download arrow.
  if (isBusyStage(stage) || stage === "installing") return <QuorviLoadingSpinner size={44} />;
  const { icon: Icon, colours } = ICONS[stage] ?? { icon: Download, colours: "bg-surface-2 text-muted" };
  return (
    <span className={`grid size-11 shrink-0 place-items-center rounded-control ${colours}`}>
      <Icon size={21} aria-hidden />
    </span>
  );
}

/** True once the same text has been shown for long. */
function useIsStalled(shown: string): boolean {
  // Keeps the text that stood too long, not a mere yes or no. As soon as another text is shown the
  // two differ, and the answer is false in that same rendering, without a reset. The empty
  // beginning never matches, as the text given has at least a space in it.
  const [stalledAt, setStalledAt] = useState("");
  useEffect(() => {
    const timer = setTimeout(() => setStalledAt(shown), STALLED_AFTER_MS);
    // Each new text cancels the timer of the one before. With 40% shown for 29 seconds and then
    // 41%, the count starts again from zero.
    return () => clearTimeout(timer);
  }, [shown]);
  return stalledAt === shown;
}

/**
 * Has a case for each stage, so a new stage needs its text here as well.
 */
function describeStage(sheet: ApkUpdateSheetState): string {
  const version = describeVersion(sheet);
  switch (sheet.stage) {
    case "idle":
    case "checking":
      return "Preparando la descarga oficial y verificando la version.";
    case "downloading":
      return "Descargando dentro de Quorvi. Puedes seguir el avance sin abrir el navegador.";
    case "permission":
      return `La APK ${version} ya esta descargada y validada. Autoriza a Quorvi para instalar apps; al volver se habilitara Instalar sin descargar otra vez.`;
    case "ready":
      return `La APK ${version} esta lista y validada. Toca Instalar para abrir la confirmacion de Android.`;
    case "installing":
      return "Confirma la instalacion en Android. Si cancelas, la APK seguira disponible aqui.";
    case "error":
      // The error's own text comes first; the general one serves where none was given.
      return sheet.error || "No se pudo completar la actualizacion.";
  }
}

function describeVersion({ versionName, versionCode }: ApkUpdateSheetState): string {
  // A code of 0 means that it isn't known. With 120 and "2.4.0" the result is "2.4.0 (build 120)",
  // with the code alone "build 120", and with neither "nueva version".
  if (!versionCode) return versionName || "nueva version";
  return versionName ? `${versionName} (build ${versionCode})` : `build ${versionCode}`;
}

const MEGABYTE = 1_048_576;

export function formatMegabytes(bytes: number): string {
  // Written as a negation so that NaN ends here too, along with zero and negative numbers.
  if (!(bytes > 0)) return "0 MB";
  // Small sizes get two decimals, larger ones one: 5242880 bytes become "5.00 MB" and 15728640
  // become "15.0 MB". The limit is 10 MB, which itself has one decimal.
  return `${(bytes / MEGABYTE).toFixed(bytes < 10 * MEGABYTE ? 2 : 1)} MB`;
}
