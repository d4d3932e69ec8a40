/*
 * Gathers the session, the invite, the access dialog and the collections into the input of
 * chooseGate. The values that don't depend on the collections are worked out first, and the
 * selector adds the store and the profile.
 */
import { useAccessDialog } from "../access/accessDialog";
import { useCollections } from "../state/collections";
import { useInvite } from "../state/invite";
import { useSession } from "../state/session";
import { getActiveStore, getActiveStoreId, getEffectiveProfile } from "../state/storeViews";
import { chooseGate, type Gate } from "./chooseGate";

/**
 * The screen that stands before the store now. It doesn't change with a sale or a new product, so those draw nothing
 * again here.
 */
export function useGate(): Gate {
  const session = useSession();
  const invite = useInvite();
  const isAccessFlowActive = useAccessDialog(({ isRequesting, isScanRunning }) => isRequesting || isScanRunning);
  const { authUser, currentUserData, selectedProfile } = session;
  const activeStoreId = getActiveStoreId(session);
  // The locally started user must be the one whose data is loaded; another person's saved data
  // doesn't count.
  const isLocalBootTrusted = authUser?.quorviLocalBoot === true && authUser.uid === currentUserData?.uid;
  // The selector returns a plain string, so a change in the collections that leads to the same
  // gate causes no new render.
  return useCollections((collections) =>
    chooseGate({
      ...session,
      isLocalBootTrusted: isLocalBootTrusted && activeStoreId !== "",
      isInviteMode: invite.inviteId !== "",
      hasInviteSession: invite.session !== null,
      isInviteApproved: invite.session !== null && selectedProfile?.profileInviteApproved === true,
      isAccessFlowActive,
      activeStoreId,
      activeStore: getActiveStore(session, collections),
      effectiveProfile: getEffectiveProfile(session, collections),
    }),
  );
}
