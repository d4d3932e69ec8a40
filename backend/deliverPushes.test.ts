import { expect, test, vi } from "vitest";
import { Database } from "./database";
import { createPushDelivery, type PushOutcome } from "./deliverPushes";
import { followWrites } from "./followWrites";
import { accountDataPath, PlainDocuments } from "./plainDocuments";
import { type PushDevice, sendPush, toPushDevice } from "./pushes";

const MESSAGE = { notification: { title: "Nuevo pedido", body: "" }, data: { url: "/?open=orders" } };

test("each device gets a message once, whoever isn't reached gets it later, and a token that nobody has is forgotten", async () => {
  const database = await Database.open();
  vi.spyOn(console, "warn").mockReturnValue();
  const states: Record<string, PushOutcome> = { till: "sent", asleep: "unreachable", lost: "gone", renewed: "gone" };
  const sent: string[][] = [];
  const delivery = createPushDelivery(async (tokens) => {
    sent.push([...tokens]);
    return tokens.map((token) => states[token] ?? "refused");
  });
  followWrites(database, [delivery]);

  const listDevices = () =>
    database.change((draft) => new PlainDocuments(draft, accountDataPath("ana")).list("notification_tokens"));
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath("ana"));
    for (const token of Object.keys(states)) account.set("notification_tokens", `${token}-phone`, { token });
    const devices = account.list("notification_tokens").map((device) => toPushDevice("ana", device));
    account.set("notification_tokens", "renewed-phone", { token: "new" });
    for (const told of [devices, devices]) sendPush(draft, told, MESSAGE, "order 1");
  });
  await expect.poll(listDevices).toHaveLength(3);
  expect((await listDevices()).map(([id]) => id)).toEqual(["till-phone", "asleep-phone", "renewed-phone"]);

  // Google's trigger may report the same row again.
  states.asleep = "sent";
  const change = { table: "pushes", key: "order 1", before: undefined, after: {}, ownerUid: "" };
  const again = () => delivery.follow((decide) => database.change(decide), change);
  await again();
  await again();
  await database.change((draft) => sendPush(draft, [{ token: "till" } as PushDevice], MESSAGE, "order 1"));
  expect(sent).toEqual([["till", "asleep", "lost", "renewed"], ["asleep"]]);
});
