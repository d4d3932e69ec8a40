import { useEffect } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { noteStoreEntered } from "../account/profileLock";
import { rememberLastStore } from "../boot/lastStore";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStoreId, getEffectiveProfile } from "../state/storeViews";

/**
 * Remembers the profile of each store, so that somebody who comes back finds it open under the one they used last, and that
 * somebody got in there.
 */
export function useDeviceMemory(): void {
  const uid = useSession(({ authUser }) => authUser?.uid ?? "");
  const storeId = useSession(getActiveStoreId);
  useEffect(() => {
    if (uid && storeId) rememberLastStore(uid, storeId);
  }, [uid, storeId]);

  // An owner without a profile in this store works as its administrator, and has unlocked nothing.
  const isOpen = useSession(({ selectedProfile }) => selectedProfile !== null);
  useEffect(() => {
    if (uid && storeId && isOpen) noteStoreEntered(getAccountDataOwner(), storeId);
  }, [uid, storeId, isOpen]);

  useEffect(() => {
    if (!uid || !storeId) return;
    const key = `velm-last-profile-${uid}-${storeId}`;
    const follow = () => followProfile(key, storeId);
    follow();
    const stop = [useSession.subscribe(follow), useCollections.subscribe(follow)];
    return () => {
      for (const unsubscribe of stop) unsubscribe();
    };
  }, [uid, storeId]);
}

function followProfile(key: string, storeId: string): void {
  const session = useSession.getState();
  const collections = useCollections.getState();
  const { selectedProfile } = session;
  const lastId = readStored(key);
  if (selectedProfile) {
    if (selectedProfile.storeId === storeId && selectedProfile.id !== lastId) writeStored(key, selectedProfile.id);
    return;
  }
  // A store that is locked, or that asks who is there, lets nobody in unasked.
  const isOpen = getActiveStoreId(session) === storeId && getEffectiveProfile(session, collections) !== null;
  const last = isOpen && collections.profiles.find((profile) => profile.id === lastId && profile.storeId === storeId);
  if (last) useSession.setState({ selectedProfile: last, trustedProfileId: last.id });
}
