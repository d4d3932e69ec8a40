import type { TeamProfile } from "../core/rules/profiles";
import { getRestaurantRoleLabel, isRestaurantModeEnabled, type RestaurantStore } from "../core/rules/restaurantMode";
import { toText } from "../core/rules/text";

/** Somebody in a conversation, as it shows them. What isn't known is empty. */
export interface ChatUser {
  id: string;
  name: string;
  /** As people call it: "Cajero". */
  role: string;
  avatar: string;
  email: string;
  phone: string;
  bio: string;
  bubbleColor: string;
  lastSeenAt: string;
  createdAt: string;
  updatedAt: string;
  /** Stands in place of what the times tell about whether they are there: "Disponible". */
  status?: string;
}

/** A team profile with what its owner adds for the chats. */
type ChatProfile = Partial<TeamProfile> &
  Partial<Pick<ChatUser, "email" | "phone" | "bio" | "bubbleColor" | "lastSeenAt">>;

/** The fallback is what the conversation itself remembers, for profiles that are gone. */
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
