import { updateDoc } from "firebase/firestore";
import { useEffect } from "react";
import { accountDoc } from "../../core/backend/accountPaths";
import { runNonCriticalWrite } from "../../core/backend/nonCriticalWrites";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { useInvite } from "../state/invite";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

const WRITE_AGAIN_MS = 21_600_000;

/** Lets the team see when each profile was last in use. Of invited devices the cloud knows it already. */
export function useProfilePresence(): void {
  const isInvited = useInvite(({ inviteId }) => inviteId !== "");
  const storeId = useSession(getActiveStoreId);
  const profileId = useSession(({ selectedProfile }) =>
    selectedProfile?.storeId === storeId ? selectedProfile.id : "",
  );
  useEffect(() => {
    if (!isInvited && storeId && profileId) tellPresence(storeId, profileId);
  }, [isInvited, storeId, profileId]);
}

const toldAt = new Map<string, number>();

function tellPresence(storeId: string, profileId: string): void {
  const key = `quorvi-profile-presence-${storeId}:${profileId}`;
  const now = Date.now();
  // Works even if the device stores nothing.
  const lastTime = Math.max(toldAt.get(key) ?? 0, Number(readStored(key)) || 0);
  if (now - lastTime <= WRITE_AGAIN_MS) return;
  toldAt.set(key, now);
  writeStored(key, String(now));
  const reference = accountDoc("profiles", profileId);
  runNonCriticalWrite("profile presence", () => updateDoc(reference, { lastSeenAt: new Date(now).toISOString() }));
}
