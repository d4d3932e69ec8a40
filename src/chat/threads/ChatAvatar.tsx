import { UsersRound } from "lucide-react";
import { RoundPhoto } from "../../ui/images/RoundPhoto";
import { useChat } from "../app/chatState";
import type { ChatUser } from "../chatParticipant";
import type { ChatThread } from "../records/chatThread";
import { getPresenceTone } from "./presence";
import { getOtherPerson, getThreadName, getThreadPicture } from "./threadRules";
import { usePresence } from "./usePresence";

interface ChatAvatarProps {
  name: string;
  picture: string;
  isGroup?: boolean;
  /** The person whose presence is shown as a dot. */
  person?: ChatUser;
  /** Classes for the size of the picture and of the letter. */
  className?: string;
}

/** Shows a picture. Without one it shows a group's symbol or the first letter of the name. */
export function ChatAvatar({ name, picture, isGroup = false, person, className = "size-10" }: ChatAvatarProps) {
  return (
    <span className="relative shrink-0">
      <RoundPhoto photo={picture} className={`bg-line font-semibold text-ink/70 ${className}`}>
        {isGroup ? <UsersRound aria-hidden className="size-1/2" strokeWidth={1.8} /> : getInitial(name)}
      </RoundPhoto>
      {person && <PresenceDot person={person} />}
    </span>
  );
}

const getInitial = (name: string): string => ([...name.trim()][0] ?? "U").toUpperCase();

/** The dot is so small that the usual colours for text would look brown and black. */
const dotColours = { good: "bg-[#22c55e]", warn: "bg-[#eab308]", muted: "bg-[#9ca3af]" };

function PresenceDot({ person }: { person: ChatUser }) {
  const presence = usePresence(person);
  if (!presence) return null;
  return (
    <span
      role="img"
      aria-label={presence}
      className={`absolute right-[14.6%] bottom-[14.6%] size-3 translate-1/2 rounded-full border-2 border-surface ${dotColours[getPresenceTone(presence)]}`}
    />
  );
}

/** Shows the picture of a conversation with the other person's presence. */
export function ThreadAvatar({ thread, className }: { thread: ChatThread; className?: string }) {
  const users = useChat((state) => state.users);
  const currentUser = useChat((state) => state.currentUser);
  const viewer = { users, currentUser };
  return (
    <ChatAvatar
      name={getThreadName(thread, viewer)}
      picture={getThreadPicture(thread, viewer)}
      isGroup={thread.type === "group"}
      person={getOtherPerson(thread, viewer)}
      className={className}
    />
  );
}
