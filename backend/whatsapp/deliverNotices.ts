/*
 * Takes a notice through one attempt: it waits until the notice is due, claims it in one change,
 * asks Meta outside of any change and records the result in another. The stored row carries the
 * state between these steps: dueAt shows whether a report is still current, attempts whether an
 * answer belongs to the latest attempt. A retry, or a wait for the limit per minute, is saved with
 * a new dueAt, and that write brings the notice back to follow.
 */
import { addTime } from "../chance";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";
import type { Follower } from "../followWrites";
import type { SecretBox } from "../secretBox";
import type { Whatsapp } from "../services/whatsapp";
import { waitFully } from "../waitFully";
import {
  findNumber,
  type NumberConnection,
  openAccess,
  PERMISSION_LOST,
  readPreferences,
  updateNumber,
} from "./connections";
import { countSent, findReachedLimit, takeBackCount } from "./limits";
import { isOutdated, NOTICE_TABLE, type Notice, saveNotice } from "./notices";

/** How long a notice waits each time that Meta is too busy to take it. */
const RETRY_MS = [2_000, 10_000];

interface Surroundings {
  whatsapp: Whatsapp;
  secrets: Pick<SecretBox, "open">;
  signal?: AbortSignal;
}

/**
 * Sends each queued notice when it is due. The attempt is noted before Meta is asked, so that nobody else begins it,
 * too. If nobody learns how it ended, the notice isn't sent again by itself: customers would rather miss one than get
 * it twice, and the store sees that it failed.
 */
export const createNoticeDelivery = ({ whatsapp, secrets, signal }: Surroundings): Follower => ({
  table: NOTICE_TABLE,
  isWork: true,
  problem: "A notice wasn't sent",
  async follow(change, { key, before, after }) {
    const { status = "", dueAt = "" } = (after ?? {}) as Partial<Notice>;
    // Whoever has begun an attempt ends it, unless the server has stopped since.
    const isLeftBehind = status === "processing" && !before;
    if (!["queued", "retrying"].includes(status) && !isLeftBehind) return;
    await waitFully(Date.parse(dueAt) - Date.now(), signal);
    const attempt = await change((draft) => beginAttempt(draft, key, dueAt));
    if (!attempt) return;
    const { notice, connection } = attempt;
    // The async wrapper turns an error thrown by openAccess into a rejection, too, so that
    // endAttempt still records it.
    const send = async () => whatsapp.sendMessage(notice, openAccess(secrets, connection));
    const error: unknown = await send().catch((error) => error);
    await change((draft) => endAttempt(draft, key, attempt, error));
    if (error && !(error instanceof ServiceError)) throw error;
  },
});

interface Attempt {
  notice: Notice;
  connection: NumberConnection;
}

/** Returns undefined when there is nothing to send. */
function beginAttempt(draft: Draft, key: string, dueAt: string): Attempt | undefined {
  const notice = draft.get<Notice>(NOTICE_TABLE, key);
  // A retry has a new dueAt and an ended notice an empty one, so late reports stop here. During
  // processing dueAt stays the same, and a repeated report goes on to findObstacle.
  if (notice?.dueAt !== dueAt) return undefined;
  const connection = findNumber(draft, notice);
  const obstacle = findObstacle(draft, notice, connection);
  if (obstacle || !connection) {
    saveNotice(draft, { ...notice, ...obstacle });
    return undefined;
  }
  const begun: Notice = { ...notice, status: "processing", attempts: notice.attempts + 1 };
  saveNotice(draft, begun);
  // Counted in the same change as the claim, so that other notices find the room taken while Meta
  // is still being asked.
  countSent(draft, notice);
  return { notice: begun, connection };
}

type Outcome = Pick<Notice, "status" | "dueAt" | "problem">;

/**
 * The check for processing comes first, since such an attempt may have reached the customer,
 * whatever the number or the limits are now.
 */
function findObstacle(draft: Draft, notice: Notice, connection?: NumberConnection): Outcome | undefined {
  if (notice.status === "processing") return end("failed", UNCONFIRMED);
  if (!connection) return end("skipped", "La tienda desconectó su número.");
  if (isOutdated(draft, notice)) return end("skipped", "El cliente ya recibió un aviso más nuevo de este pedido.");
  const reached = findReachedLimit(draft, notice, readPreferences(draft, notice));
  if (reached?.limit === "perMinute") return { status: "queued", dueAt: reached.until, problem: "" };
  return reached && end("rate_limited", LIMIT_TEXTS[reached.limit]);
}

function endAttempt(draft: Draft, key: string, { notice, connection }: Attempt, error: unknown): void {
  // A ServiceError means that Meta didn't take the notice. After other errors it may have gone
  // out, so it stays counted.
  if (error instanceof ServiceError) {
    takeBackCount(draft, notice);
    if (isPermissionLost(error)) updateNumber(draft, connection, { tokenVerified: false });
  }
  const known = draft.get<Notice>(NOTICE_TABLE, key);
  // A late answer still replaces an unconfirmed failure, but not the state of a newer attempt. A
  // deleted row isn't written again.
  if (known?.attempts === notice.attempts) saveNotice(draft, { ...known, ...describeEnd(draft, notice, error) });
}

function describeEnd(draft: Draft, { attempts }: Notice, error: unknown): Outcome {
  if (!error) return end("sent", "");
  if (!(error instanceof ServiceError)) return end("failed", UNCONFIRMED);
  // Attempt 1 is retried after 2 seconds and attempt 2 after 10; attempt 3 finds no delay and
  // fails. Since queueAgain keeps attempts, a fourth one gets no retry either.
  const delayMs = error.status === "UNAVAILABLE" ? RETRY_MS[attempts - 1] : undefined;
  if (delayMs === undefined) return end("failed", error.message);
  return { status: "retrying", dueAt: addTime(draft.now, delayMs), problem: error.message };
}

const UNCONFIRMED = "Meta no confirmó el envío. Es posible que el cliente ya tenga este aviso.";

const LIMIT_TEXTS = {
  perDay: "La tienda llegó a su límite de avisos por día.",
  perRecipientPerDay: "Este cliente ya recibió todos los avisos que la tienda le envía en un día.",
};

const end = (status: Notice["status"], problem: string): Outcome => ({ status, dueAt: "", problem });

const isPermissionLost = ({ details }: ServiceError): boolean =>
  (details as { reason?: string } | undefined)?.reason === PERMISSION_LOST;
