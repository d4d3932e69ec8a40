import { get as getPlain, type IncomingMessage, type RequestOptions } from "node:http";
import { get as getSecure } from "node:https";
import { isIP } from "node:net";
import { pipeline, type Readable } from "node:stream";
import { createBrotliDecompress, createGunzip, createInflate } from "node:zlib";
import { createPublicLookup, isPublicAddress, PrivateAddressError } from "./publicAddress";

/**
 * The limits for reading a file from the public internet. Whoever names the address may not be trusted with this
 * machine's own network. So each address is checked, including that of every redirect, and the other side decides
 * neither the size nor the time.
 */
export interface FetchLimits {
  maxBytes: number;
  /** True for a page, whose beginning is worth reading too. Half a picture is worth nothing. */
  keepsBeginning?: boolean;
  limitMs: number;
  signal?: AbortSignal;
}

export interface FileRequest extends FetchLimits {
  accept: string;
  /** The page on which the file is shown. Many sites only give pictures to their own pages. */
  referer?: string;
  /** The beginnings of addresses on this machine that may be read nevertheless. */
  localSites: readonly string[];
}

export interface PublicFile {
  /** The address after all redirects. */
  url: string;
  contentType: string;
  body: Buffer;
}

export type FetchFailureReason = "private" | "network" | "timeout" | "redirects" | "too-large" | `http-${number}`;

export class FetchFailure extends Error {
  constructor(
    readonly reason: FetchFailureReason,
    cause?: unknown,
  ) {
    super(reason, { cause });
  }
}

const MOST_REDIRECTS = 5;
const WEB_PORTS = ["", "80", "443", "8080", "8443"];
const DECODERS = { gzip: createGunzip, "x-gzip": createGunzip, deflate: createInflate, br: createBrotliDecompress };
const publicLookup = createPublicLookup();

export async function fetchPublicFile(address: string, request: FileRequest): Promise<PublicFile> {
  const time = AbortSignal.timeout(request.limitMs);
  const signal = request.signal ? AbortSignal.any([time, request.signal]) : time;
  try {
    let url = new URL(address);
    for (let redirects = 0; redirects <= MOST_REDIRECTS; redirects++) {
      const response = await open(url, { ...request, signal });
      const { location, "content-type": contentType = "" } = response.headers;
      const status = response.statusCode ?? 0;
      if (status === 200) return { url: url.href, contentType, body: await readBody(response, request) };
      response.destroy();
      if (status < 300 || status >= 400 || !location) throw new FetchFailure(`http-${status}`);
      // Sites write accents in UTF-8, but the header has one letter for each byte.
      url = new URL(Buffer.from(location, "latin1").toString(), url);
    }
    throw new FetchFailure("redirects");
  } catch (error) {
    if (error instanceof FetchFailure) throw error;
    if (error instanceof PrivateAddressError) throw new FetchFailure("private", error);
    throw new FetchFailure(time.aborted ? "timeout" : "network", error);
  }
}

function open(url: URL, { localSites, accept, referer, signal }: FileRequest): Promise<IncomingMessage> {
  const isLocal = localSites.some((site) => url.href.startsWith(site));
  if (!isLocal) refusePrivate(url);
  const options: RequestOptions = {
    signal,
    agent: false,
    // The name of a site on this machine is looked up as usual.
    ...(!isLocal && { lookup: publicLookup }),
    headers: {
      Accept: accept,
      "Accept-Encoding": "gzip, deflate, br",
      "Accept-Language": "es-CO,es;q=0.9",
      "User-Agent": "Mozilla/5.0 (compatible; Quorvi catalog import)",
      ...(referer && { Referer: referer }),
    },
  };
  const get = url.protocol === "https:" ? getSecure : getPlain;
  return new Promise((resolve, reject) => get(url, options, resolve).on("error", reject));
}

/** Refuses the private addresses that no lookup would find: an address in figures isn't looked up at all. */
function refusePrivate({ protocol, hostname, port, username, password }: URL): void {
  const figures = hostname.replace(/^\[|\]$/g, "");
  const isWeb = /^https?:$/.test(protocol) && WEB_PORTS.includes(port) && !username && !password;
  if (!isWeb || (isIP(figures) && !isPublicAddress(figures))) {
    throw new PrivateAddressError(`${protocol}//${hostname}:${port} is no public web address.`);
  }
}

/** Counts the bytes as they are unpacked, since a few kilobytes can hold gigabytes. */
async function readBody(response: IncomingMessage, { maxBytes, keepsBeginning }: FetchLimits): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of unpack(response) as AsyncIterable<Buffer>) {
    chunks.push(chunk);
    size += chunk.length;
    if (size <= maxBytes) continue;
    response.destroy();
    if (!keepsBeginning) throw new FetchFailure("too-large");
    break;
  }
  return Buffer.concat(chunks).subarray(0, maxBytes);
}

function unpack(response: IncomingMessage): Readable {
  const encoding = response.headers["content-encoding"]?.trim().toLowerCase() || "identity";
  if (encoding === "identity") return response;
  if (!Object.hasOwn(DECODERS, encoding)) throw new Error(`Nobody asked for the encoding ${encoding}.`);
  // Errors reach whoever reads the stream, so they needn't be handled here.
  return pipeline(response, DECODERS[encoding as keyof typeof DECODERS](), () => {});
}
