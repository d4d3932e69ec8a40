import { getDocsFromServer } from "firebase/firestore";
import { readInternalThreads } from "../../../chat/hosts/internalChat";
import { layReadMarks, listReaders } from "../../../chat/hosts/readMarks";
import { type ChatWriter, saveThreads } from "../../../chat/hosts/saveThreads";
import { readSupportThread } from "../../../chat/hosts/supportChat";
import { createChatMessageId, normalizeChatMessage } from "../../../chat/records/chatMessage";
import type { ChatThread } from "../../../chat/records/chatThread";
import { findUnsentChanges, layUnsentChanges, settleUnsentChanges } from "../../../chat/sync/unsentChanges";
import { useUnsentChanges } from "../../../chat/sync/unsentList";
import { accountCollection } from "../../../core/backend/accountPaths";
import { toText } from "../../../core/rules/text";
import { buildStoreRecentQuery } from "../../../local-first/pagedReads";
import { getStoreList, takeOver } from "../../loading/collectionReads";
import { showDeviceList } from "../../loading/deviceLists";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";
import { sendChatPass } from "../chatSync";

/** What the chat of the store's staff does on a device, without its screen. */
const members = ["ana", "luis", "eva"].map((id) => ({ id, name: id }));

/** As the device shows it. */
export function readChat(): readonly ChatThread[] {
  const { activeStoreId } = useSession.getState();
  const rows = useCollections.getState().internal_chats;
  const stored = rows.find(({ id }) => id === activeStoreId);
  const threads = layReadMarks(readInternalThreads(stored, members), listReaders(rows));
  return layUnsentChanges(threads, useUnsentChanges.getState().changes, toText(stored?.updatedAt));
}

/** Somebody does something there. It is kept by then, whether or not the cloud could be reached. */
export async function changeChat(personId: string, change: (threads: readonly ChatThread[]) => readonly ChatThread[]) {
  const { activeStoreId: storeId } = useSession.getState();
  const known = readChat();
  await keep(
    { kind: "internal_chat", storeId, personId, members, author: { profileId: personId } },
    known,
    change(known),
  );
}

function keep(
  writer: Omit<ChatWriter, "sendNow">,
  known: readonly ChatThread[],
  changed: readonly ChatThread[],
): Promise<void> {
  return new Promise((resolve) => {
    const saving = saveThreads({ ...writer, sendNow: resolve }, known, changed);
    // Where nothing was to be kept, nobody sends.
    saving.catch(() => {}).then(() => resolve());
  });
}

/** A message to Quorvi's support, out of the conversation that all of the store have with it. */
export async function writeToSupport(text: string): Promise<void> {
  const { activeStoreId: storeId } = useSession.getState();
  const [writer] = members as [{ id: string; name: string }];
  const known = readSupportThread(
    useCollections.getState().support_chats.find(({ id }) => id === storeId),
    writer,
  );
  const message = normalizeChatMessage({ id: createChatMessageId(), senderId: writer.id, text });
  const author = { profileId: writer.id };
  await keep(
    { kind: "support_chat", storeId, personId: writer.id, members: [writer], author },
    [known],
    [{ ...known, messages: [...known.messages, message] }],
  );
}

/** What waited there when the device was switched off. */
export async function openChat(): Promise<void> {
  const { activeStoreId } = useSession.getState();
  await showDeviceList("internal_chats", activeStoreId);
  await findUnsentChanges(activeStoreId);
}

export async function sendChat(): Promise<number> {
  const { synced } = await sendChatPass(useSession.getState().activeStoreId);
  await settleUnsentChanges();
  return synced;
}

/** Hears what the others did, as while a page of the store is open. */
export async function hearChat(): Promise<void> {
  const { activeStoreId } = useSession.getState();
  const newest = { collectionRef: accountCollection("internal_chats"), storeId: activeStoreId, rowLimit: 40 };
  const { docs } = await getDocsFromServer(buildStoreRecentQuery(newest));
  const rows = docs.map((row) => ({ ...row.data(), id: row.id }));
  await takeOver(getStoreList("internal_chats", activeStoreId), rows);
}
