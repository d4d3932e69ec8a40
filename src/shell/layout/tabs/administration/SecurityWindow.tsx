/*
 * Connects the account security dialog to the shell: the signed-in user comes from the session, so
 * the dialog renders again when that user changes.
 */
import type { AdminWindowProps } from "../../../../admin/adminSections";
import { AccountSecurityDialog } from "../../../../admin/security/AccountSecurityDialog";
import { showNotification } from "../../../services/notices";
import { useSession } from "../../../state/session";

export default function SecurityWindow({ onClose }: AdminWindowProps) {
  const user = useSession(({ authUser }) => authUser);
  return <AccountSecurityDialog user={user} showNotification={showNotification} onClose={onClose} />;
}
