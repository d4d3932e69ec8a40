import type { Draft } from "../../draft";
import type { Follower } from "../../followWrites";
import { accountDataPath, PlainDocuments } from "../../plainDocuments";
import { waitFully } from "../../waitFully";
import { GUIDE_REQUEST_TABLE, GuideDesk } from "../guideRequests";
import type { GuideRequest } from "../guideStates";
import { findQueuedGuide, GUIDE_QUEUE_MS } from "./sampleCarriers";

/**
 * Does the carrier's part and finishes queued guides by itself. Should that fail, the next device that asks for the
 * guide ends the wait.
 */
export const createGuideDelivery = (signal: AbortSignal): Follower => ({
  table: GUIDE_REQUEST_TABLE,
  problem: "A queued guide wasn't brought",
  async follow(change, { key, after }) {
    const { state, attempt = 0, jobId = "" } = (after ?? {}) as Partial<GuideRequest>;
    if (state !== "queued") return;
    await waitFully(GUIDE_QUEUE_MS, signal);
    await change((draft) => void openDesk(draft, key).settle(attempt, findQueuedGuide(draft, jobId)));
  },
});

function openDesk(draft: Draft, key: string): GuideDesk {
  const [ownerUid = "", storeId = "", orderId = ""] = key.split("/");
  return new GuideDesk(draft, new PlainDocuments(draft, accountDataPath(ownerUid)), { ownerUid, storeId }, orderId);
}
