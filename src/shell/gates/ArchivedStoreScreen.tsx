import { Archive } from "lucide-react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { isStoreInUse } from "../../core/rules/storeStatus";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { disconnectDevice } from "../actions/disconnectDevice";
import { isMultiStoreProfile } from "../actions/multiStoreAccess";
import { storeActions } from "../actions/stores";
import { switchActiveStore } from "../actions/switchStore";
import { useLiveStore } from "../loading/useLiveStore";
import { useCollections } from "../state/collections";
import { useInvite } from "../state/invite";
import { isAccountOwner, useOpenStore } from "../state/openStore";
import { useSession } from "../state/session";
import { NoticeScreen } from "./NoticeScreen";

/** Somebody has archived the open store, perhaps on another device. It opens again by itself when it is reactivated. */
export default function ArchivedStoreScreen() {
  useLiveStore();
  const { translate } = useQuorviLanguage();
  const { store, flags } = useOpenStore();
  const isOwner = useSession(isAccountOwner);
  const invited = useInvite(({ session }) => session);
  const mayChangeStore = useSession((session) => isAccountOwner(session) || isMultiStoreProfile(session, invited));
  const stores = useCollections((collections) => collections.stores);
  if (!store) return null;
  const otherStores = mayChangeStore ? stores.filter((other) => other.id !== store.id && isStoreInUse(other)) : [];
  return (
    <NoticeScreen
      icon={Archive}
      title={translate("Tienda archivada", "Archived store")}
      text={translate(
        `${store.name} conserva todos sus datos. Para trabajar en ella, el dueño de la cuenta debe reactivarla.`,
        `${store.name} keeps all its data. The account owner has to reactivate it before anyone works in it.`,
      )}
    >
      {isOwner && flags.isMatrixAdmin && (
        <QuorviPrimaryButton onClick={() => storeActions.reactivateStore(store)}>
          {translate("Reactivar", "Reactivate")}
        </QuorviPrimaryButton>
      )}
      {otherStores.map((other) => (
        <QuorviSecondaryButton key={other.id} onClick={() => switchActiveStore(other)}>
          {translate(`Abrir ${other.name}`, `Open ${other.name}`)}
        </QuorviSecondaryButton>
      ))}
      <QuorviSecondaryButton onClick={disconnectDevice}>{translate("Salir", "Sign out")}</QuorviSecondaryButton>
    </NoticeScreen>
  );
}
