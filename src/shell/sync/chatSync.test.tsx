import "fake-indexeddb/auto";
import { act } from "react";
import { expect, test, vi } from "vitest";
import type { TeamProfile } from "../../core/rules/profiles";
import { listLocalDbRecords } from "../../local-first/localDatabase";
import { enqueueOutboxOperation } from "../../local-first/outbox";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { chooseProfileAgain, lockCurrentProfile } from "../actions/device";
import { useNotices } from "../services/notices";
import { useCollections } from "../state/collections";
import { useInvite } from "../state/invite";
import { useSession } from "../state/session";
import { useChatSync } from "./chatSync";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
const sent = vi.hoisted((): string[] => []);
vi.mock("../../chat/sync/chatOutboxHandlers", () => ({
  chatOutboxHandlers: {
    "internal_chat:update": async ({ profileId }: OutboxOperation) => {
      sent.push(profileId);
      return {};
    },
  },
}));

const show = prepareTestPage();

function Services() {
  useChatSync();
  return null;
}

/** On a tablet that the owner let in. */
function open(id: string): void {
  const device = { ownerUid: "owner", storeId: "s1", anonymousUid: "tablet", cloudValidatedUid: "tablet" };
  act(() => {
    useInvite.setState({ session: { ...device, profileId: id } as never });
    useSession.setState({ selectedProfile: { id, name: id, storeId: "s1", role: "sales" } as TeamProfile });
  });
}

const write = (profileId: string, change: object) =>
  enqueueOutboxOperation({
    storeId: "s1",
    profileId,
    entityType: "internal_chat",
    operationType: "update",
    entityId: "internal_chat:s1",
    payload: { personId: profileId, threads: [{ threadId: "general", sent: [], changed: [], ...change }] },
  });

const readNotice = () => useNotices.getState().notification?.msg;
const countPasses = async () => (await listLocalDbRecords("syncLogs")).length;

test("a message that was written on a shared device without a network waits for its author in silence, who knows of it", async () => {
  useCollections.setState({ stores: [{ id: "s1", name: "La Esquina" }] });
  const authUser = { uid: "tablet", email: null, displayName: null, isAnonymous: true };
  useSession.setState({ authUser, activeStoreId: "s1", isOnline: false });
  open("luis");
  show(<Services />);
  await write("luis", { changed: [{ id: "m", isRead: true }] });
  act(lockCurrentProfile);
  await vi.waitFor(() => expect(readNotice()).toMatch(/ingresa su PIN/));

  open("ana");
  await write("ana", { sent: [{ id: "late", text: "Llego tarde" }] });
  act(lockCurrentProfile);
  const notice = "Perfil bloqueado. Tu mensaje sale cuando vuelvas a abrir tu perfil aquí.";
  await vi.waitFor(() => expect(readNotice()).toBe(notice));

  open("ana");
  act(() => chooseProfileAgain({ id: "ana", name: "Ana", storeId: "s1", role: "sales" }));
  await vi.waitFor(() => expect(readNotice()).toBe("Tu mensaje sale cuando vuelvas a abrir tu perfil aquí."));

  open("luis");
  act(() => useSession.setState({ isOnline: true }));
  await vi.waitFor(() => expect(sent).toEqual(["luis"]));
  const passes = await vi.waitFor(async () => {
    const count = await countPasses();
    expect(count).toBeGreaterThan(0);
    return count;
  });
  act(() => useSession.setState({ isOnline: false }));
  act(() => useSession.setState({ isOnline: true }));
  open("ana");
  await vi.waitFor(() => expect(sent).toEqual(["luis", "ana"]));
  await vi.waitFor(async () => expect(await countPasses()).toBe(passes + 1));
});
