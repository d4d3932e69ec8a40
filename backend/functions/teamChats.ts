import { INTERNAL_CHAT_DAYS } from "../../src/chat/keptDays";
import { readPersonChange } from "../chats/personChanges";
import { addToTeamChats } from "../chats/teamChats";
import type { FunctionGroup } from "../functionCall";
import { openStore } from "../openStore";
import { requireRecords } from "../plainData";

export const teamChatFunctions: FunctionGroup = {
  /**
   * Adds what people of a store have done in its team's chats, and returns these as they are then. What was added before
   * isn't added again.
   */
  teamChatChange(request, call) {
    const opened = openStore(request, call);
    const changes = requireRecords(request, "changes").map((change) =>
      readPersonChange(change, { opened, retentionDays: INTERNAL_CHAT_DAYS }, call),
    );
    return { chat: addToTeamChats(opened, changes, request, call.now) };
  },
};
