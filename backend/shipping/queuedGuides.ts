import { asInCloud } from "../asInCloud";
import type { Database } from "../database";
import type { Draft } from "../draft";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { waitFully } from "../waitFully";
import { GUIDE_QUEUE_MS, GUIDE_REQUEST_TABLE, GuideDesk } from "./guideRequests";
import type { GuideRequest } from "./guideStates";

/** The carrier's part: it brings a queued guide by itself. Should it not come to that, the next device that asks for it ends the wait. */
export function deliverQueuedGuides(database: Database, signal: AbortSignal): void {
  database.subscribe((changes) => {
    const requests = changes.filter(({ table }) => table === GUIDE_REQUEST_TABLE);
    for (const { key } of requests.filter(({ after }) => (after as GuideRequest | undefined)?.state === "queued")) {
      waitFully(GUIDE_QUEUE_MS, signal)
        .then(() => database.change(asInCloud((draft) => void openDesk(draft, key).readShipment())))
        .catch(() => {});
    }
  });
}

function openDesk(draft: Draft, key: string): GuideDesk {
  const [ownerUid = "", storeId = "", orderId = ""] = key.split("/");
  return new GuideDesk(draft, new PlainDocuments(draft, accountDataPath(ownerUid)), { ownerUid, storeId }, orderId);
}
