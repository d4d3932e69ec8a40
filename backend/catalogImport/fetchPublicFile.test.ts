import { once } from "node:events";
import { createServer, type RequestListener } from "node:http";
import type { AddressInfo } from "node:net";
import type { networkInterfaces } from "node:os";
import { brotliCompressSync, constants } from "node:zlib";
import { expect, onTestFinished, test } from "vitest";
import { type FileRequest, fetchPublicFile } from "./fetchPublicFile";
import { createPublicLookup, isPublicAddress } from "./publicAddress";

async function serve(listener: RequestListener): Promise<string> {
  const server = createServer(listener).listen(0, "127.0.0.1");
  await once(server, "listening");
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
}

const fetchFrom = (address: string, changes: Partial<FileRequest> = {}) =>
  fetchPublicFile(address, { accept: "text/html", localSites: [], maxBytes: 1_000, limitMs: 60_000, ...changes });

test.each([
  ...["127.0.0.1", "10.1.2.3", "172.31.0.1", "192.168.1.1", "169.254.169.254", "100.64.0.1", "0.0.0.0", "224.0.0.1"],
  ...["255.255.255.255", "::1", "::", "fe80::1", "fd00::1", "ff02::1", "::ffff:127.0.0.1", "::ffff:8.8.8.8"],
  ...["64:ff9b::7f00:1", "2002:7f00:1::", "2001:0:7f00:1::", "::127.0.0.1", "", "localhost"],
])("%s is no public address", (address) => {
  expect(isPublicAddress(address)).toBe(false);
});

test.each(["8.8.8.8", "172.32.0.1", "2800:484::1", "2606:4700::1111"])("%s is a public address", (address) => {
  expect(isPublicAddress(address)).toBe(true);
});

test("a machine's own addresses are none for strangers' pages, nor are those of its neighbours in IPv6", () => {
  const common = { mac: "00:00:00:00:00:00", internal: false };
  const lan: ReturnType<typeof networkInterfaces> = {
    eth0: [
      { ...common, family: "IPv4", address: "8.8.8.8", netmask: "255.255.255.0", cidr: "8.8.8.8/24" },
      { ...common, family: "IPv6", address: "2800:484::1", netmask: "", cidr: "2800:484::1/64", scopeid: 0 },
    ],
  };
  const addresses = ["8.8.8.8", "2800:484::1", "2800:484::99", "8.8.8.9", "2800:484:0:1::1"];
  expect(addresses.map((address) => isPublicAddress(address, lan))).toEqual([false, false, false, true, true]);
});

test.each([
  ...["http://localhost/", "http://127.1/", "http://2130706433/", "http://0x7f.0.0.1/", "http://[::1]/"],
  ...["http://[::ffff:127.0.0.1]/", "http://8.8.8.8:22/", "http://ana:clave@8.8.8.8/", "file:///etc/passwd"],
])("nothing is fetched from %s", async (address) => {
  await expect(fetchFrom(address)).rejects.toMatchObject({ reason: "private" });
});

test("a name is refused for one private address among its public ones, and else leads to those that were checked", () => {
  const look = (addresses: string[], all: boolean) => {
    const answers: unknown[] = [];
    const found = addresses.map((address) => ({ address, family: 4 }));
    const resolve = ((_name: string, _options: object, answer: (error: null, all: object[]) => void) =>
      answer(null, found)) as unknown as Parameters<typeof createPublicLookup>[0];
    createPublicLookup(resolve)("tienda.test", { all }, (...answer) => answers.push(...answer));
    return answers;
  };
  expect(look(["8.8.8.8", "10.0.0.1"], true)[0]).toMatchObject({ message: /no public address/ });
  expect(look(["8.8.8.8", "8.8.4.4"], true)).toMatchObject([null, [{ address: "8.8.8.8" }, { address: "8.8.4.4" }]]);
  expect(look(["8.8.8.8"], false)).toEqual([null, "8.8.8.8", 4]);
});

test("a redirect into this machine's own network is never followed", async () => {
  let visits = 0;
  const inner = await serve((_, response) => {
    visits++;
    response.end("secret");
  });
  const shop = await serve(({ url }, response) => {
    response.writeHead(302, { Location: url === "/" ? "/menu" : inner }).end();
  });
  await expect(fetchFrom(shop, { localSites: [shop] })).rejects.toMatchObject({ reason: "private" });
  expect(visits).toBe(0);
  expect((await fetchFrom(shop, { localSites: [shop, inner] })).body.toString()).toBe("secret");
});

test("a redirect to an address with accents leads there", async () => {
  const Location = Buffer.from("/categoría").toString("latin1");
  const shop = await serve(({ url }, response) => {
    response.writeHead(url === "/" ? 302 : 200, url === "/" ? { Location } : {}).end();
  });
  expect(await fetchFrom(shop, { localSites: [shop] })).toMatchObject({ url: `${shop}categor%C3%ADa` });
});

test("a site can keep nobody waiting, and fill no memory", async () => {
  const bomb = brotliCompressSync(Buffer.alloc(50_000_000), { params: { [constants.BROTLI_PARAM_QUALITY]: 5 } });
  const shop = await serve(({ url }, response) => {
    const endless = () => {
      while (!response.destroyed && response.write("x".repeat(10_000)));
    };
    if (url === "/circle") response.writeHead(302, { Location: "/circle" }).end();
    else if (url === "/bomb") response.writeHead(200, { "Content-Encoding": "br" }).end(bomb);
    else if (url === "/odd") response.writeHead(200, { "Content-Encoding": "gzip" }).end("no gzip");
    else if (url === "/endless") response.on("drain", endless) && endless();
    else if (url === "/drips") response.write("<html>");
    else if (url === "/gone") response.writeHead(404).end();
  });
  const read = (path: string, changes: Partial<FileRequest> = {}) =>
    fetchFrom(shop + path, { localSites: [shop], ...changes }).then(
      ({ body }) => body.length,
      ({ reason }) => reason,
    );
  expect(await read("circle")).toBe("redirects");
  expect(await read("bomb")).toBe("too-large");
  expect(await read("bomb", { keepsBeginning: true })).toBe(1_000);
  expect(await read("endless", { keepsBeginning: true })).toBe(1_000);
  expect(await read("odd")).toBe("network");
  expect(await read("gone")).toBe("http-404");
  expect(await read("drips", { limitMs: 100 })).toBe("timeout");
  expect(await read("silent", { limitMs: 100 })).toBe("timeout");
});
