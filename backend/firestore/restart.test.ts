/*
 * Checks that what a server has confirmed outlives it, and that connected clients carry on with a
 * successor. The successor gets the same data folder and the first server's port, because a client
 * keeps the address it connected to. One test kills a separate process with SIGKILL, so no
 * shutdown code can run there. The other closes its servers in an orderly way and turns the clock
 * back between them.
 */
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { doc, getDocsFromServer, setDoc } from "firebase/firestore";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { startBackend } from "../startBackend";
import { connectClient } from "../testing/connectClient";
import { shopCollection } from "../testing/shopCollection";
import { withStore } from "../testing/storeData";
import { watch } from "../testing/watch";

let dataDir: string;
beforeEach(() => {
  dataDir = mkdtempSync(join(tmpdir(), "quorvi-restart-"));
});
afterEach(() => rmSync(dataDir, { recursive: true }));

test("a server killed in the middle of writes has all that it confirmed, and its clients go on", async () => {
  const first = await runBackend("0", dataDir);
  const client = await connectClient(first, { email: "killed@quorvi.test" });
  const sales = shopCollection(client, "sales");
  const confirmed = new Set<string>();
  // All 60 writes start at once, and their promises stay pending across the kill. The SDK sends
  // the unconfirmed ones again when it reaches the second server.
  const writes = Array.from({ length: 60 }, async (_, index) => {
    const id = `s${index}`;
    await setDoc(doc(sales, id), { total: index });
    confirmed.add(id);
    // The ids are distinct, so the size is 20 exactly once and the signal is sent once.
    if (confirmed.size === 20) first.process.kill("SIGKILL");
  });
  await once(first.process, "exit");
  // Shows that the kill came midway. With all 60 confirmed by then, the test would say nothing
  // about interrupted writes.
  expect(confirmed.size).toBeLessThan(writes.length);

  const second = await runBackend(new URL(first.url).port, dataDir);
  // Once this settles, the set holds all 60 ids, so the comparison below covers writes from before
  // and after the kill.
  await Promise.all(writes);
  const kept = await getDocsFromServer(sales);
  expect(kept.docs.map(({ id }) => id).sort()).toEqual([...confirmed].sort());
  second.process.kill("SIGKILL");
});

test("a listener that reconnects shows what was changed and deleted meanwhile, though the clock was set back", async () => {
  const first = await startBackend({ port: 0, dataDir });
  const port = Number(new URL(first.url).port);
  const client = await connectClient(first, { email: "away@quorvi.test" });
  await withStore(first, client.uid, (store) => {
    for (const id of ["kept", "changed", "deleted"]) store.set("orders", id, { status: "new" });
  });
  const orders = watch(shopCollection(client, "orders"));
  await orders.until(({ deleted }) => deleted !== undefined);
  await first.close();

  // Only Date is faked. Real timers keep running, since connections and waits depend on them.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() - 24 * 3600 * 1000 });
  const meanwhile = await startBackend({ port: 0, dataDir });
  await withStore(meanwhile, client.uid, (store) => {
    store.update("orders", "changed", { status: "paid" });
    store.delete("orders", "deleted");
    store.set("orders", "added", { status: "new" });
  });
  await meanwhile.close();

  const last = await startBackend({ port, dataDir });
  const expected = { added: { status: "new" }, changed: { status: "paid" }, kept: { status: "new" } };
  expect(await orders.until(({ added }) => added !== undefined)).toEqual(expected);
  await last.close();
  vi.useRealTimers();
});

/** Runs the server in a process of its own, which can be killed. */
async function runBackend(port: string, folder: string): Promise<{ url: string; process: ChildProcess }> {
  const script = join(import.meta.dirname, "../testing/runBackend.ts");
  const child = spawn(process.execPath, ["--import", "tsx", script, port, folder], {
    stdio: ["ignore", "pipe", "inherit"],
  });
  // Takes the first output of the child as its address, so this waits until the child has printed
  // something.
  const [address] = await once(child.stdout, "data");
  return { url: String(address).trim(), process: child };
}
