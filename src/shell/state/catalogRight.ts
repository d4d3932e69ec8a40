import { mayAsStaff } from "../../core/rules/permissions";
import { useInvite } from "./invite";
import { useSession } from "./session";

/** Whether this device publishes for an account that isn't the one it is signed in with. */
export function isDelegatedDevice(): boolean {
  const { ownerUid } = useInvite.getState().session ?? {};
  return Boolean(ownerUid) && ownerUid !== useSession.getState().authUser?.uid;
}

/** The cloud refuses the catalog of an invited device whose profile doesn't look after it. */
export function mayPublishCatalog(): boolean {
  const { selectedProfile } = useSession.getState();
  return !isDelegatedDevice() || mayAsStaff(selectedProfile, "catalog_manage", "settings_manage");
}
