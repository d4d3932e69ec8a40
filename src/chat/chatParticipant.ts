import type { TeamProfile } from "../core/rules/profiles";
import { getRestaurantRoleLabel, isRestaurantModeEnabled, type RestaurantStore } from "../core/rules/restaurantMode";
import { toText } from "../core/rules/text";

/** A person in a conversation, as the chat shows them. Unknown fields are empty. */
export interface ChatUser {
  id: string;
  name: string;
  /** The role as people call it, such as "Cajero". */
  role: string;
  avatar: string;
  email: string;
  phone: string;
  bio: string;
  bubbleColor: string;
  lastSeenAt: string;
  createdAt: string;
  updatedAt: string;
  /** A fixed status such as "Disponible", which replaces the one that is derived from the times. */
  status?: string;
  /** Somebody from another store of the account, who isn't counted among this one's people. */
  isGuest?: true;
}

/** A team profile with the details that its owner adds for the chats. */
type ChatProfile = Partial<TeamProfile> &
  Partial<Pick<ChatUser, "email" | "phone" | "bio" | "bubbleColor" | "lastSeenAt">>;

/**
 * Builds a participant from a profile. `fallback` holds what the conversation itself has stored, for deleted profiles.
 */
export function buildChatParticipant(
  profile: ChatProfile | null | undefined,
  fallback: Partial<ChatUser> = {},
  store?: RestaurantStore | null,
): ChatUser {
  const read = (field: keyof ChatProfile & keyof ChatUser) => toText(profile?.[field] || fallback[field]);
  return {
    id: read("id"),
    name: read("name") || "Usuario",
    role: getRoleLabel(profile, store) || fallback.role || "Perfil",
    avatar: profile?.photo || fallback.avatar || "",
    email: read("email"),
    phone: read("phone"),
    bio: read("bio"),
    bubbleColor: read("bubbleColor") || "#000000",
    lastSeenAt: profile?.lastSeenAt || profile?.updatedAt || profile?.createdAt || fallback.lastSeenAt || "",
    createdAt: read("createdAt"),
    updatedAt: read("updatedAt"),
  };
}

function getRoleLabel(profile: ChatProfile | null | undefined, store?: RestaurantStore | null): string {
  if (!profile) return "";
  const isKnown = ["master", "seller", "sales"].includes(profile.role ?? "");
  return isKnown || isRestaurantModeEnabled(store) ? getRestaurantRoleLabel(profile.role, store) : "";
}
