import { forgetLastStore } from "../boot/lastStore";
import { setActiveTab } from "../state/navigation";
import { resetAccount } from "../state/resetAccount";
import { useSession } from "../state/session";

/** Call it after an account was emptied. Everything of it disappears from the screen, and the set-up begins anew. */
export function resetForNewAccountStart(): void {
  const { authUser } = useSession.getState();
  if (authUser) forgetLastStore(authUser.uid);
  resetAccount();
  useSession.setState({ needsBusinessSetup: true });
  setActiveTab("pos");
}
