/*
 * Shows the developer console with the signed-in user and the account directory. The directory
 * hook is told whether to work by a flag that needs both a developer's email and no invitation in
 * progress. Support requests filed elsewhere reach the console through answerSupportRequests.
 */
import { DeveloperConsole } from "../../../admin/backOffice/DeveloperConsole";
import { isDeveloperEmail } from "../../../core/rules/profiles";
import { useAccountDirectory } from "../../loading/useAccountDirectory";
import { setConfirmDialog, showNotification } from "../../services/notices";
import { answerScreenRequests, developerSupportRequest } from "../../settings/screenRequests";
import { useInvite } from "../../state/invite";
import { useSession } from "../../state/session";

export default function DeveloperTab() {
  const user = useSession(({ authUser }) => authUser);
  const isInvited = useInvite(({ inviteId }) => inviteId !== "");
  // The condition is an argument because a hook can't be called conditionally. Without a user, the
  // email is passed as undefined.
  const directory = useAccountDirectory(!isInvited && isDeveloperEmail(user?.email));
  return (
    <DeveloperConsole
      user={user}
      directory={directory}
      answerSupportRequests={answerSupportRequests}
      showNotification={showNotification}
      setConfirmDialog={setConfirmDialog}
    />
  );
}

const answerSupportRequests = (open: () => void) => answerScreenRequests(developerSupportRequest, open);
