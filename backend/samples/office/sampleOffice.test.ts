/*
 * Checks the office samples on a newly opened database. The sample store goes in first, because
 * the team's chats are added to a store that exists already. The records are then read back from
 * the root and from two accounts.
 */
import { expect, test } from "vitest";
import { normalizeChatMessage } from "../../../src/chat/records/chatMessage";
import { toFields } from "../../../src/core/rules/cloudValues";
import { asArray } from "../../../src/core/rules/text";
import { accountUid, sampleClient, sampleMaker, samplePeople } from "../../auth/samplePeople";
import { Database } from "../../database";
import { getStoredFile } from "../../files/storedFiles";
import { accountDataPath, PlainDocuments } from "../../plainDocuments";
import { addSampleStore } from "../../sampleStore";
import { addSampleOffice } from "./sampleOffice";

test("the makers' first day: a store to review, two that wrote, and a team that chats, each once", async () => {
  const database = await Database.open();
  const owner = { ...samplePeople[0], uid: accountUid(samplePeople[0].sub) };
  await addSampleStore(database, owner);
  await addSampleOffice(database, owner, "files");
  // Runs again with the same owner, so that the checks below see the state after a repeat.
  await addSampleOffice(database, owner, "files");
  await database.change((draft) => {
    const root = new PlainDocuments(draft, "");
    const clients = root.list("developer_clients").map(([, client]) => client.email);
    expect(clients.sort()).toEqual([owner.email, sampleClient.email, sampleMaker.email].sort());
    // The first store's thread was marked as read after its messages were written, while the
    // waiting client's still counts as unread.
    expect(root.list("support_threads").map(([, { storeId, unreadDeveloper }]) => [storeId, unreadDeveloper])).toEqual(
      expect.arrayContaining([
        ["la-esquina", false],
        ["dulces-marta", true],
      ]),
    );

    const client = new PlainDocuments(draft, accountDataPath(accountUid(sampleClient.sub)));
    const photos = Object.values(toFields(client.get("stores", "dulces-marta")?.catalogVerificationAssets));
    // Goes by the path in the store's record, so this fails if a file was kept under another name.
    const sizes = photos.map(
      (photo) => getStoredFile(draft, { bucket: "files", name: `${toFields(photo).path}` })?.size,
    );
    // A file that was not found counts as size 0, so all three photos must be there with real
    // content.
    expect(sizes.filter((size = 0) => size > 5_000)).toHaveLength(3);

    const account = new PlainDocuments(draft, accountDataPath(owner.uid));
    const profiles = account.list("profiles").map(([id]) => id);
    for (const thread of asArray(account.get("internal_chats", "la-esquina")?.threads).map(toFields)) {
      expect(profiles).toEqual(expect.arrayContaining(asArray(thread.participants)));
      const messages = asArray(thread.messages);
      // Normalizing once more must change nothing, which shows that the messages were stored in
      // their final form.
      expect(messages.map((message) => normalizeChatMessage(message))).toEqual(messages);
    }
  });
});
