import { clampPercent } from "../rules/wholeNumbers";

/**
 * How far the one PDF of many shipping guides is, while it is being prepared. The person may be on any screen meanwhile,
 * and an update of the application waits for it.
 */
export interface GuideJobProgress {
  jobId: string;
  /** A whole number from 0 to 100. */
  percent: number;
  message: string;
  /** The person hid the notice; the job goes on. */
  dismissed: boolean;
}

const MAX_MESSAGE_LENGTH = 180;

let current: GuideJobProgress | undefined;
const listeners = new Set<() => void>();

export function subscribeGuideJobProgress(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export function getGuideJobProgress(): GuideJobProgress | undefined {
  return current;
}

export function hasGuideJobProgress(): boolean {
  return current !== undefined;
}

/** False while another job runs, hidden or not: the caller then gives up its own. */
export function startGuideJobProgress(jobId: string): boolean {
  if (!jobId || current) return false;
  publish({ jobId, percent: 1, message: "Iniciando preparación de guías...", dismissed: false });
  return true;
}

/** False for a job that isn't the running one, as for the functions below. */
export function updateGuideJobProgress(jobId: string, { percent = 0, message = "" }): boolean {
  if (current?.jobId !== jobId) return false;
  publish({ ...current, percent: clampPercent(percent), message: message.slice(0, MAX_MESSAGE_LENGTH) });
  return true;
}

export function dismissGuideJobProgress(jobId: string): boolean {
  if (current?.jobId !== jobId || current.dismissed) return false;
  publish({ ...current, dismissed: true });
  return true;
}

/** Ends a job, whether it worked or not. */
export function clearGuideJobProgress(jobId: string): boolean {
  if (current?.jobId !== jobId) return false;
  publish(undefined);
  return true;
}

function publish(next: GuideJobProgress | undefined): void {
  current = next;
  for (const listener of [...listeners]) listener();
}
