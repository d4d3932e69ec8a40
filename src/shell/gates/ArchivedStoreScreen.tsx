import { Archive } from "lucide-react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { lockCurrentProfile } from "../actions/device";
import { disconnectDevice } from "../actions/disconnectDevice";
import { storeActions } from "../actions/stores";
import { useLiveStore } from "../loading/useLiveStore";
import { useCollections } from "../state/collections";
import { isInviteMode } from "../state/invite";
import { isAccountOwner, useOpenStore } from "../state/openStore";
import { useSession } from "../state/session";
import { NoticeScreen } from "./NoticeScreen";
import OtherStoreButtons from "./OtherStoreButtons";

/** Somebody has archived the open store, perhaps on another device. It opens again by itself when it is reactivated. */
export default function ArchivedStoreScreen() {
  useLiveStore();
  const { translate } = useQuorviLanguage();
  const { store, flags } = useOpenStore();
  const isOwner = useSession(isAccountOwner);
  // Colleagues who share a device of the staff may work in other stores.
  const isShared = useCollections(({ profiles }) => isInviteMode() && profiles.length > 1);
  if (!store) return null;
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
      <OtherStoreButtons storeId={store.id} />
      {isShared && (
        <QuorviSecondaryButton onClick={lockCurrentProfile}>
          {translate("Cambiar perfil", "Switch profile")}
        </QuorviSecondaryButton>
      )}
      <QuorviSecondaryButton onClick={disconnectDevice}>{translate("Salir", "Sign out")}</QuorviSecondaryButton>
    </NoticeScreen>
  );
}
