import { addTime } from "../chance";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";
import type { Follower } from "../followWrites";
import type { SecretBox } from "../secretBox";
import { waitFully } from "../waitFully";
import { findNumber, readPreferences, saveNumber } from "./connections";
import { countSent, findReachedLimit } from "./limits";
import { askAccount, PERMISSION_LOST, sendMessage } from "./meta/accounts";
import { isOutdated, NOTICE_TABLE, type Notice, saveNotice } from "./notices";

/** How long a notice waits after each attempt that got no answer. */
const RETRY_MS = [2_000, 10_000];
/** How long it takes until a message has arrived on a phone. */
const DELIVERY_MS = 1_000;

/**
 * Sends each queued notice when it is due. The decision and its record are one change, so that no notice is sent twice.
 */
export const createNoticeDelivery = (secrets: SecretBox, signal: AbortSignal): Follower => ({
  table: NOTICE_TABLE,
  isWork: true,
  problem: "A notice wasn't sent",
  async follow(change, { key, after }) {
    const { dueAt = "" } = (after ?? {}) as Partial<Notice>;
    if (!dueAt) return;
    await waitFully(Date.parse(dueAt) - Date.now(), signal);
    await change((draft) => deliver(draft, secrets, key));
  },
});

function deliver(draft: Draft, secrets: SecretBox, key: string): void {
  const notice = draft.get<Notice>(NOTICE_TABLE, key);
  if (!notice?.dueAt || notice.dueAt > draft.now) return;
  if (notice.status === "sent") saveNotice(draft, { ...notice, status: "delivered", dueAt: "" });
  else saveNotice(draft, { ...notice, ...send(draft, secrets, notice) });
}

type Outcome = Pick<Notice, "status" | "dueAt" | "problem"> & Partial<Pick<Notice, "attempts">>;

function send(draft: Draft, secrets: SecretBox, notice: Notice): Outcome {
  const connection = findNumber(draft, notice);
  if (!connection) return end("skipped", "La tienda desconectó su número.");
  if (isOutdated(draft, notice)) return end("skipped", "El cliente ya recibió un aviso más nuevo de este pedido.");
  const reached = findReachedLimit(draft, notice, readPreferences(draft, notice));
  if (reached?.limit === "perMinute") return { status: "queued", dueAt: reached.until, problem: "" };
  if (reached) return end("rate_limited", LIMIT_TEXTS[reached.limit]);
  const attempts = notice.attempts + 1;
  try {
    const account = askAccount(draft, connection.phoneNumberId, secrets.open(connection.sealedToken));
    sendMessage(draft, account, notice);
    countSent(draft, notice);
    return { status: "sent", attempts, dueAt: addTime(draft.now, DELIVERY_MS), problem: "" };
  } catch (error) {
    if (!(error instanceof ServiceError)) throw error;
    if (isPermissionLost(error)) saveNumber(draft, { ...connection, tokenVerified: false });
    const delayMs = error.status === "UNAVAILABLE" ? RETRY_MS[notice.attempts] : undefined;
    if (delayMs === undefined) return { ...end("failed", error.message), attempts };
    return { status: "retrying", attempts, dueAt: addTime(draft.now, delayMs), problem: error.message };
  }
}

const LIMIT_TEXTS = {
  perDay: "La tienda llegó a su límite de avisos por día.",
  perRecipientPerDay: "Este cliente ya recibió todos los avisos que la tienda le envía en un día.",
};

const end = (status: Notice["status"], problem: string): Outcome => ({ status, dueAt: "", problem });

const isPermissionLost = ({ details }: ServiceError): boolean =>
  (details as { reason?: string } | undefined)?.reason === PERMISSION_LOST;
