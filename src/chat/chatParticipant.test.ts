/*
 * Checks how a participant is put together from a profile, the details that a conversation
 * remembers and the store. The first test covers the choice of the role's label, the second which
 * source supplies each field.
 */
import { expect, test } from "vitest";
import { buildChatParticipant } from "./chatParticipant";

const restaurant = { businessType: "restaurant", restaurant: { enabled: true } };

// The store matters only with a profile: a restaurant turns a seller into "Mesero" and a missing
// role into "Cajero", but null stays "Perfil".
test.each([
  { profile: { role: "master" }, role: "Administrador" },
  { profile: { role: "seller" }, role: "Vendedor" },
  { profile: { role: "seller" }, store: restaurant, role: "Mesero" },
  { profile: {}, store: restaurant, role: "Cajero" },
  { profile: {}, fallback: { role: "Soporte" }, role: "Soporte" },
  { profile: null, store: restaurant, role: "Perfil" },
] as const)("$profile is introduced as $role", ({ profile, role, ...rest }) => {
  const { fallback, store } = { fallback: undefined, store: undefined, ...rest };
  expect(buildChatParticipant(profile, fallback, store).role).toBe(role);
});

test("what a profile doesn't say comes from the conversation", () => {
  const profile = { id: "p1", photo: "foto.webp", updatedAt: "2026-05-02" };
  const remembered = { id: "old", name: "Rosa", avatar: "antes.webp", lastSeenAt: "2026-05-01", phone: "3001234567" };
  // The profile's id and photo win over the remembered ones, and its updatedAt also becomes
  // lastSeenAt, replacing 2026-05-01.
  expect(buildChatParticipant(profile, remembered)).toEqual({
    id: "p1",
    name: "Rosa",
    role: "Perfil",
    avatar: "foto.webp",
    email: "",
    phone: "3001234567",
    bio: "",
    bubbleColor: "#000000",
    lastSeenAt: "2026-05-02",
    createdAt: "",
    updatedAt: "2026-05-02",
  });
});
