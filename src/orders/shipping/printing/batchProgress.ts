import { startNativeFileOperationGuard } from "../../../core/native/guards";
import { updateGuideJobProgress } from "../../../core/runtime/guideJobProgress";

const TITLE = "Generando PDF unificado de guías";
/** Android takes away a notice that says nothing new for too long, and the work with it. */
const NOTICE_LIFE_MS = 240_000;

export type ShowProgress = (percent: number, message: string) => void;

/** Tells how far a batch is: on every page, and in the device's notice while people use other applications. */
export function startBatchProgress(jobId: string): ShowProgress {
  let noticedAt = Date.now();
  const notice = (body: string) => void startNativeFileOperationGuard({ title: TITLE, body }).catch(() => {});
  notice("Quorvi sigue preparando el archivo mientras usas otras aplicaciones.");
  return (percent, message) => {
    updateGuideJobProgress(jobId, { percent, message });
    if (Date.now() - noticedAt <= NOTICE_LIFE_MS) return;
    noticedAt = Date.now();
    notice(message);
  };
}
