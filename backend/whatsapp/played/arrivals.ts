import type { Follower } from "../../followWrites";
import { waitFully } from "../../waitFully";
import { NOTICE_TABLE, type Notice, saveNotice } from "../notices";

const ARRIVAL_MS = 1_000;

/** Reports each sent notice as delivered when it would have arrived on its customer's phone. */
export const createArrivals = (signal: AbortSignal): Follower => ({
  table: NOTICE_TABLE,
  isWork: true,
  problem: "A notice didn't arrive",
  async follow(change, { key, after }) {
    if ((after as Notice | undefined)?.status !== "sent") return;
    await waitFully(ARRIVAL_MS, signal);
    await change((draft) => {
      const notice = draft.get<Notice>(NOTICE_TABLE, key);
      if (notice?.status === "sent") saveNotice(draft, { ...notice, status: "delivered" });
    });
  },
});
