import { once } from "node:events";
import { type AddressInfo, connect, createServer } from "node:net";
import type { Backend } from "../startBackend";

export interface FragileLine {
  /** Connect a client to this in place of the backend. */
  url: string;
  /** Breaks the next connection over which the backend sends such a text, right before it. */
  breakBefore(text: RegExp): Promise<void>;
  close(): void;
}

/** A way to the backend that loses one connection at a chosen moment, and lets the next one through. */
export async function openFragileLine({ url }: Pick<Backend, "url">): Promise<FragileLine> {
  const port = Number(new URL(url).port);
  let awaited: { text: RegExp; report(): void } | undefined;
  const line = createServer((client) => {
    const server = connect(port, "127.0.0.1");
    client.pipe(server);
    server.on("data", (data) => {
      const position = awaited ? data.toString("latin1").search(awaited.text) : -1;
      if (position < 0) {
        client.write(data);
        return;
      }
      awaited?.report();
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
    breakBefore: (text) =>
      new Promise((report) => {
        awaited = { text, report };
      }),
    close: () => line.close(),
  };
}
