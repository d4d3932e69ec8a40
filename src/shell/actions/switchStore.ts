import type { StoreRecord } from "../../core/rules/accountRecords";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { useInvite } from "../state/invite";
import { isAccountOwner } from "../state/openStore";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { leaveProfile } from "./device";
import { isMultiStoreProfile, switchMemberStore } from "./multiStoreAccess";
import { onActiveStoreChange } from "./store";

/** Opens another store of the account. True when it is the open one now. */
export function switchActiveStore({ id }: Pick<StoreRecord, "id">): boolean {
  const session = useSession.getState();
  if (id === getActiveStoreId(session)) return true;
  const target = useCollections.getState().stores.find((store) => store.id === id);
  if (target && isMultiStoreProfile(session, useInvite.getState().session)) {
    void switchMemberStore(target);
    return true;
  }
  if (!isAccountOwner(session)) {
    const refusal = "Este perfil no tiene autorizacion para administrar todas las tiendas.";
    showNotification(`${refusal} Pídeselo a un administrador.`, "error");
    return false;
  }
  onActiveStoreChange(id);
  leaveProfile();
  return true;
}
