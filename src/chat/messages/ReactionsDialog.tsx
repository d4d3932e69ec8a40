/*
 * Shows one row for each reaction of the message in the `reactions` overlay, with the person
 * looked up in the chat's users. Pressing a row replaces this dialog with that person's profile.
 */
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { closeOverlays, openOverlay, useChat, useChatStore } from "../app/chatState";
import { PersonRow } from "../threads/PersonRow";

/** Lists who has reacted to a message, and how. */
export function ReactionsDialog() {
  const store = useChatStore();
  const message = useChat(({ overlays }) => overlays.reactions);
  const users = useChat((state) => state.users);
  const ownId = useChat(({ currentUser }) => currentUser?.id);
  // This has to come after the hooks, because React needs the same hooks in the same order at
  // every render.
  if (!message) return null;
  const close = () => closeOverlays(store, "reactions");
  return (
    <QuorviModal isOpen onClose={close} title="Reacciones" maxWidth="sm:max-w-sm" allowTouchScroll disableBackLayer>
      <ul>
        {message.reactions.map(({ userId, emoji }) => {
          const user = users.get(userId);
          // A reaction from somebody who isn't among the known users gets no row.
          if (!user) return null;
          const showProfile = () => {
            close();
            openOverlay(store, "profile", { user, isEditing: false });
          };
          return (
            <li key={userId}>
              <PersonRow user={user} name={userId === ownId ? "Tu" : user.name} onClick={showProfile}>
                <span className="text-title">{emoji}</span>
              </PersonRow>
            </li>
          );
        })}
      </ul>
    </QuorviModal>
  );
}
