import { execFileSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { type IncomingHttpHeaders, request as requestPlainly } from "node:http";
import { createSecureServer, type Http2ServerRequest, type Http2ServerResponse } from "node:http2";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";

export interface HostedSite {
  /** Returns the address of a store's own host on this site. */
  getStoreUrl(slug: string): string;
  close(): Promise<void>;
}

/**
 * Serves the site over HTTP/2 like a real host. Browsers need a certificate for this, and have to be told to accept
 * ours, which nobody has signed.
 */
export async function hostSite(siteUrl: string): Promise<HostedSite> {
  const server = createSecureServer(makeCertificate(), (request, response) => passOn(siteUrl, request, response));
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const { port } = server.address() as AddressInfo;
  return {
    getStoreUrl: (slug) => `https://${slug}.quorvi.localhost:${port}`,
    close: () => new Promise((resolve) => server.close(() => resolve())),
  };
}

function makeCertificate(): { key: Buffer; cert: Buffer } {
  const folder = mkdtempSync(join(tmpdir(), "quorvi-certificate-"));
  const [key, certificate] = [join(folder, "key.pem"), join(folder, "certificate.pem")];
  const kind = ["-x509", "-newkey", "rsa:2048", "-nodes", "-days", "2", "-subj", "/CN=quorvi.localhost"];
  execFileSync("openssl", ["req", ...kind, "-keyout", key, "-out", certificate], { stdio: "ignore" });
  const made = { key: readFileSync(key), cert: readFileSync(certificate) };
  rmSync(folder, { recursive: true });
  return made;
}

/** These headers belong to HTTP/1.1 connections, and HTTP/2 refuses them. */
const CONNECTION_HEADERS = ["connection", "keep-alive", "transfer-encoding"];

function passOn(siteUrl: string, request: Http2ServerRequest, response: Http2ServerResponse): void {
  const { method, url, authority } = request;
  const named = (headers: IncomingHttpHeaders) =>
    Object.entries(headers).filter(([name]) => !name.startsWith(":") && !CONNECTION_HEADERS.includes(name));
  const headers = { ...Object.fromEntries(named(request.headers)), host: authority };
  const passed = requestPlainly(new URL(url, siteUrl), { method, headers }, (answer) => {
    response.writeHead(answer.statusCode ?? 502, Object.fromEntries(named(answer.headers)));
    answer.pipe(response);
  });
  passed.on("error", () => response.stream?.destroy());
  request.pipe(passed);
}
