/*
 * Turns a group's member ids into rows with people from the chat store, and leads from a row to
 * that person's profile card.
 */
import { closeOverlays, openOverlay, useChat, useChatStore } from "../app/chatState";
import type { ChatUser } from "../chatParticipant";
import type { ChatThread } from "../records/chatThread";
import { PersonRow } from "../threads/PersonRow";
import { listMembers } from "../threads/threadRules";

/** Lists the members that the store still has. Pressing one opens their profile. */
export function GroupMembers({ thread }: { thread: ChatThread }) {
  const store = useChatStore();
  const users = useChat((state) => state.users);
  const ownId = useChat(({ currentUser }) => currentUser?.id);
  // An id without a user becomes an empty list, which `flatMap` drops, so no row has to deal with
  // a missing person.
  const members = listMembers(thread, users).flatMap((id) => users.get(id) ?? []);
  const openCard = (user: ChatUser) => {
    // The info panel goes first, so that the two modals don't lie on top of each other.
    closeOverlays(store, "chatInfo");
    openOverlay(store, "profile", { user, isEditing: false });
  };
  return (
    <ul>
      {members.map((user) => (
        <li key={user.id}>
          <PersonRow user={user} name={user.id === ownId ? "Tu" : user.name} onClick={() => openCard(user)} />
        </li>
      ))}
    </ul>
  );
}
