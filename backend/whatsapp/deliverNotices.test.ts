/*
 * Runs the delivery of notices with a sendMessage that each test controls, and checks which
 * notices are sent, fail or find no room. The tests queue a notice and hand its row to follow
 * themselves, so they decide which writes are reported, how often and in which order. Results are
 * read back from the stored row, since follow returns nothing.
 */
import { expect, test, vi } from "vitest";
import { normalizeWhatsappNotificationPreferences } from "../../src/integrations/whatsapp/whatsappPreferences";
import { changeAsInCloud } from "../asInCloud";
import { Database } from "../database";
import { refuse } from "../errors";
import { playServices } from "../services/playServices";
import { connectSampleNumber } from "../testing/whatsappNumber";
import { savePreferences } from "./connections";
import { createNoticeDelivery } from "./deliverNotices";
import { findNotice, NOTICE_TABLE, type Notice, queueAgain, queueNotice } from "./notices";

const place = { ownerUid: "ana", storeId: "s1" };

/** Opens a store whose notices are handed to Meta, which answers as the test wants. */
async function openStore(sendMessage: () => Promise<void>) {
  const database = await Database.open();
  const change = changeAsInCloud(database);
  const whatsapp = { ...playServices({ change }).whatsapp, sendMessage };
  const { follow } = createNoticeDelivery({ whatsapp, secrets: database.secrets });
  // With a limit of one notice a day for a recipient, a single counted attempt leaves no room for
  // another notice to the same number.
  await change((draft) => {
    connectSampleNumber(draft, database.secrets.within(draft), place, "573005550101");
    savePreferences(draft, place, normalizeWhatsappNotificationPreferences({ limits: { perRecipientPerDay: 1 } }));
  });
  const find = (id: string) => findNotice(database, place, id) as Notice;
  /** Reports a write to the queue. At its start, the backend reports each notice as it finds it, with nothing before. */
  const report = async (after: Notice, before?: Notice) =>
    follow(change, { table: NOTICE_TABLE, key: `ana/s1/${after.id}`, before, after, ownerUid: "" });
  const queue = async (id: string) => {
    const template = { name: "pedido_listo", languageCode: "es_CO" };
    const notice = { ...place, id, eventType: "order_ready", to: "573001234567", template, parameters: ["CAT-1"] };
    await change((draft) => queueNotice(draft, notice));
    return find(id);
  };
  return { change, find, report, queue };
}

test.each([
  { what: "a project reports the same write again", findAgain: (queued: Notice) => queued },
  { what: "the backend starts again", findAgain: (_: Notice, found: Notice) => found },
])("a notice that was being sent when the server stopped isn't sent twice: $what", async ({ findAgain }) => {
  // This promise never settles, so the first delivery stays between beginAttempt and endAttempt,
  // as if the server had stopped there.
  const sendMessage = vi.fn(() => new Promise<void>(() => {}));
  const { find, report, queue } = await openStore(sendMessage);
  const queued = await queue("n1");
  void report(queued);
  await expect.poll(() => sendMessage.mock.calls.length).toBe(1);
  // A row in processing that comes with its earlier state only shows that an attempt has begun, so
  // follow must leave it alone.
  await report(find("n1"), queued);
  expect(find("n1")).toMatchObject({ status: "processing", attempts: 1 });
  // The queued copy has the same dueAt as the row in processing, and the found row comes without
  // an earlier state. Either way findObstacle ends the notice as failed.
  await report(findAgain(queued, find("n1")));
  expect(find("n1")).toMatchObject({ status: "failed", problem: expect.stringContaining("no confirmó") });
  expect(sendMessage).toHaveBeenCalledTimes(1);
});

test("nor is one whose answer was lost, unless the store wants it", async () => {
  const sendMessage = vi.fn(async () => {});
  sendMessage.mockRejectedValueOnce(new Error("The connection broke."));
  const { change, find, report, queue } = await openStore(sendMessage);
  const queued = await queue("n1");
  await expect(report(queued)).rejects.toThrow("The connection broke.");
  // The failed attempt has emptied dueAt, so this old report no longer matches the row.
  await report(queued);
  expect(find("n1")).toMatchObject({ status: "failed", attempts: 1 });
  expect(sendMessage).toHaveBeenCalledTimes(1);
  // The lost answer still counts, so under the limit of one the next attempt would end as
  // rate_limited.
  await change((draft) => savePreferences(draft, place, normalizeWhatsappNotificationPreferences()));
  await change((draft) => queueAgain(draft, find("n1")));
  await report(find("n1"));
  expect(find("n1")).toMatchObject({ status: "sent", attempts: 2, problem: "" });
});

test("a notice counts for the store's limits from the moment when Meta is asked, unless it is refused", async () => {
  let refuseFirst = () => {};
  const answer = new Promise<void>((_, reject) => {
    refuseFirst = () => reject(refuse("Meta no tiene aprobada la plantilla."));
  });
  const sendMessage = vi.fn(async () => {}).mockReturnValueOnce(answer);
  const { change, find, report, queue } = await openStore(sendMessage);
  const first = report(await queue("n1"));
  await expect.poll(() => sendMessage.mock.calls.length).toBe(1);
  await report(await queue("n2"));
  expect(find("n2")).toMatchObject({ status: "rate_limited", attempts: 0 });
  // A refusal takes the count of n1 back, from 1 to none, which makes room for n2.
  refuseFirst();
  await first;
  await change((draft) => queueAgain(draft, find("n2")));
  await report(find("n2"));
  expect([find("n1").status, find("n2").status]).toEqual(["failed", "sent"]);
});
