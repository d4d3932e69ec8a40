import { forgetLastStore } from "../boot/lastStore";
import { setActiveTab } from "../state/navigation";
import { resetAccount } from "../state/resetAccount";
import { useSession } from "../state/session";

/** Once an account was emptied: nothing of it stays in sight, and the business is set up anew. */
export function resetForNewAccountStart(): void {
  const { authUser } = useSession.getState();
  if (authUser) forgetLastStore(authUser.uid);
  resetAccount();
  useSession.setState({ needsBusinessSetup: true });
  setActiveTab("pos");
}
