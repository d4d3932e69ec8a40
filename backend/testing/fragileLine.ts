import { once } from "node:events";
import { type AddressInfo, connect, createServer, type Socket } from "node:net";
import type { Backend } from "../startBackend";

export interface FragileLine {
  /** The address that a client connects to in place of the backend's. */
  url: string;
  /**
   * Breaks the next connection over which the backend sends such a text, right before it does. `passing` says how many
   * such texts get through first.
   */
  breakBefore(text: RegExp, passing?: number): Promise<void>;
  /** Breaks every connection, and this many of the next ones. When left out, all of the next ones break. */
  cut(refusals?: number): void;
  /** Lets all connections work from then on. */
  mend(): void;
  close(): void;
}

/** Opens a way to the backend that loses one connection at a chosen moment, and lets the next one through. */
export async function openFragileLine({ url }: Pick<Backend, "url">): Promise<FragileLine> {
  const port = Number(new URL(url).port);
  const clients = new Set<Socket>();
  let refusals = 0;
  let awaited: { text: RegExp; passing: number; report(): void } | undefined;
  const line = createServer((client) => {
    if (refusals > 0) {
      refusals--;
      client.destroy();
      return;
    }
    clients.add(client.on("close", () => clients.delete(client)));
    const server = connect(port, "127.0.0.1");
    client.pipe(server);
    server.on("data", (data) => {
      const position = awaited ? data.toString("latin1").search(awaited.text) : -1;
      if (!awaited || position < 0 || awaited.passing-- > 0) {
        client.write(data);
        return;
      }
      awaited.report();
      awaited = undefined;
      client.write(data.subarray(0, position), () => client.destroy());
    });
    for (const [end, otherEnd] of [
      [client, server],
      [server, client],
    ] as const) {
      end.on("error", () => end.destroy()).on("close", () => otherEnd.destroy());
    }
  });
  await once(line.listen(0, "127.0.0.1"), "listening");
  return {
    url: `http://127.0.0.1:${(line.address() as AddressInfo).port}`,
    breakBefore: (text, passing = 0) =>
      new Promise((report) => {
        awaited = { text, passing, report };
      }),
    cut(count = Number.POSITIVE_INFINITY) {
      refusals = count;
      for (const client of clients) client.destroy();
    },
    mend() {
      refusals = 0;
      awaited = undefined;
    },
    close: () => line.close(),
  };
}
