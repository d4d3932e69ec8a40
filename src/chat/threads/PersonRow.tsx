import type { ComponentProps } from "react";
import type { ChatUser } from "../chatParticipant";
import { ChatAvatar } from "./ChatAvatar";

interface PersonRowProps extends ComponentProps<"button"> {
  user: ChatUser;
  /** The name to show, when it differs from the person's own. */
  name?: string;
}

/** Shows a person in a list. The children stand at the end of the row. */
export function PersonRow({ user, name = user.name, children, ...button }: PersonRowProps) {
  return (
    <button {...button} type="button" className={PERSON_ROW_STYLE}>
      <ChatAvatar name={user.name} picture={user.avatar} />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-semibold">{name}</span>
        <span className="block truncate text-muted text-small">{user.role}</span>
      </span>
      {children}
    </button>
  );
}

export const PERSON_ROW_STYLE =
  "-mx-2 flex min-h-14 w-[calc(100%+1rem)] items-center gap-3 rounded-control px-2 py-1.5 text-left hover:bg-surface-2";
