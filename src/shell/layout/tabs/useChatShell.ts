/*
 * Builds the props that the chats share from the store, the profile and the shell's state, and
 * reports to navigation whether a conversation is open. A request to open one comes in from the
 * requests state and is cleared once a conversation opens.
 */
import { useEffect } from "react";
import type { ChatShell } from "../../../chat/hosts/TeamChat";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import { getContrastTextColor } from "../../../core/rules/colours";
import type { TeamProfile } from "../../../core/rules/profiles";
import { isChatIsolated } from "../../../core/settings/edition";
import { saveOwnDetails } from "../../actions/ownDetails";
import { setConversationOpen } from "../../state/navigation";
import { useRequests } from "../../state/requests";
import { useSession } from "../../state/session";
import { sendChats } from "../../sync/chatSync";

const DEFAULT_COLOR = "#000000";

/** What both chats get from the application around them. */
export function useChatShell(store: StoreRecord, profile: TeamProfile | null): ChatShell {
  const actorUserId = useSession(({ authUser }) => authUser?.uid ?? "");
  const openConversationRequest = useRequests((requests) => requests.openConversation);
  // Runs when the chat is left; otherwise navigation would go on saying that a conversation is
  // open.
  useEffect(() => () => setConversationOpen(false), []);
  // The || replaces an empty colour too, so the contrast below is worked out from the colour that
  // is shown.
  const themeColor = store.primaryColor || DEFAULT_COLOR;
  return {
    store,
    profile,
    actorUserId,
    themeColor,
    themeContrast: getContrastTextColor(themeColor),
    openConversationRequest,
    onBack: isChatIsolated() ? undefined : goBack,
    onConversationStateChange,
    saveOwnDetails: (details) => saveOwnDetails(profile, details),
    sendNow: () => sendChats(store.id),
  };
}

/**
 * Defined outside the hook, so the function stays the same between renders.
 */
const goBack = () => history.back();

function onConversationStateChange(isOpen: boolean): void {
  setConversationOpen(isOpen);
  // Somebody who comes back later finds the list.
  if (isOpen) useRequests.setState({ openConversation: null });
}
