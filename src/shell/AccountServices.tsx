import { useInviteRestore } from "./access/useInviteRestore";
import { useMultiStoreAccess } from "./actions/multiStoreAccess";
import { useSelectedProfileRule } from "./actions/selectedProfile";
import { useBootRecord } from "./boot/currentBootState";
import { useBoot } from "./boot/useBoot";
import { useAccountPresence } from "./services/accountPresence";
import { useDeviceMemory } from "./services/deviceMemory";
import { useMenuDrafts } from "./services/handOffs";
import { useProfilePresence } from "./services/profilePresence";

/** What works for the open account: it opens the store, and keeps it right. The sign-in page does without its code. */
export default function AccountServices() {
  useBoot();
  useBootRecord();
  useInviteRestore();
  useSelectedProfileRule();
  useMultiStoreAccess();
  useDeviceMemory();
  useMenuDrafts();
  useAccountPresence();
  useProfilePresence();
  return null;
}
