/*
 * Offers a button for each other store in use, which switches the active store when pressed. The
 * list comes from the shared collections and the right to leave from the session, so it follows
 * changes in either. It is the default export because GateChain loads it lazily.
 */
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { isStoreInUse } from "../../core/rules/storeStatus";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { isMultiStoreProfile } from "../actions/multiStoreAccess";
import { switchActiveStore } from "../actions/switchStore";
import { useCollections } from "../state/collections";
import { useInvite } from "../state/invite";
import { isAccountOwner } from "../state/openStore";
import { useSession } from "../state/session";

/** The way to the account's other stores, for whoever can't go on in this one. Nothing for those who may not leave it. */
export default function OtherStoreButtons({ storeId }: { storeId: string }) {
  const { translate } = useQuorviLanguage();
  const invited = useInvite(({ session }) => session);
  // One of the two is enough: owning the account, or a profile with access to several stores.
  const mayChangeStore = useSession((session) => isAccountOwner(session) || isMultiStoreProfile(session, invited));
  const stores = useCollections((collections) => collections.stores);
  if (!mayChangeStore) return null;
  // The store at hand is left out by its id, so an account with a single store gets an empty list.
  return stores
    .filter((other) => other.id !== storeId && isStoreInUse(other))
    .map((other) => (
      <QuorviSecondaryButton key={other.id} onClick={() => switchActiveStore(other)}>
        {translate(`Abrir ${other.name}`, `Open ${other.name}`)}
      </QuorviSecondaryButton>
    ));
}
