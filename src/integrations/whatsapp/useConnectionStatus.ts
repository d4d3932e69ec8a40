import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { WhatsappConnectionStatus } from "./whatsappRecords";

type Status = Partial<WhatsappConnectionStatus>;

/** Holds what the cloud says of a store's WhatsApp number and its latest notices. */
export function useConnectionStatus(askCloud: () => Promise<Status>) {
  const [status, setStatus] = useState<Status>();
  const latestRead = useRef(0);

  /** Resolves to undefined when a newer request was sent meanwhile, or the status was changed here. */
  const readStatus = async () => {
    latestRead.current++;
    const read = latestRead.current;
    const answer = await askCloud();
    if (read !== latestRead.current) return undefined;
    setStatus(answer);
    return answer;
  };

  const changeStatus = (changes: Status) => {
    // Requests that are still running lose their effect, because their answers lack this change.
    latestRead.current++;
    setStatus((known) => ({ ...known, ...changes }));
  };

  const [lastNotice] = status?.recentNotifications ?? [];
  useFollowedNotice(lastNotice, () => readStatus().catch(() => {}));
  return { status, lastNotice, readStatus, changeStatus };
}

const ON_ITS_WAY = ["queued", "processing", "retrying", "sent"];
const FIRST_LOOK_MS = 2_000;
const LAST_LOOK_MS = 60_000;

/**
 * Looks again while the latest notice is on its way, so that its sender sees it arrive. The pauses get longer each time.
 */
function useFollowedNotice(notice: { id: string; status: string } | undefined, look: () => Promise<unknown>): void {
  const lookAgain = useEffectEvent(look);
  const { id = "", status = "" } = notice ?? {};
  // biome-ignore lint/correctness/useExhaustiveDependencies: another notice is followed from its beginning
  useEffect(() => {
    if (!ON_ITS_WAY.includes(status)) return undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const follow = (delayMs: number) => {
      if (delayMs > LAST_LOOK_MS) return;
      timer = setTimeout(() => {
        void lookAgain();
        follow(delayMs * 2);
      }, delayMs);
    };
    follow(FIRST_LOOK_MS);
    return () => clearTimeout(timer);
  }, [id, status]);
}
