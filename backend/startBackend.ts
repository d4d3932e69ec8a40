/*
 * Puts the whole backend together: one database, the followers and schedules that work on it, and
 * one HTTP server that hands each request to the first service whose pattern matches its path. A
 * single abort signal runs through the background work and ends it on closing. Whatever needs the
 * server's own address is added after the server listens, since port 0 leaves the port open until
 * then.
 */
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { localFunctionsPath } from "../src/core/settings/localProject";
import { changeAsInCloud } from "./asInCloud";
import { createAuthService } from "./auth/authService";
import { createImportReader } from "./catalogImport/readImport";
import { createGatewayPages } from "./catalogPayments/played/gatewayPages";
import { GATEWAY_PATH } from "./catalogPayments/played/sampleGateways";
import { Database } from "./database";
import { ServiceError } from "./errors";
import { answerError, Exchange, type Service } from "./exchange";
import { createFileService } from "./files/fileService";
import { readFilesOf } from "./files/readFile";
import { createFirestoreService } from "./firestore/firestoreService";
import { followers, listServiceFollowers } from "./followers";
import { followWrites } from "./followWrites";
import { createFunctionService } from "./functionService";
import { createMarketplacePages } from "./mercadoLibre/played/marketplacePages";
import { MARKETPLACE_PATH } from "./mercadoLibre/played/paths";
import { renewOlderRows } from "./olderRows";
import { runSchedules } from "./runSchedules";
import { createInvoiceService, INVOICE_SERVICE_PATH } from "./samples/invoiceService";
import { SCENE_PHOTOS_PATH, scenePhotos } from "./samples/scenePhotos";
import { SAMPLE_SHOP_PATH, sampleShop } from "./samples/shop/sampleShop";
import { listExpirySchedules, schedules } from "./schedules";
import { playServices } from "./services/playServices";
import { PORTAL_PATH } from "./shipping/played/portal/page";
import { createCarrierPortal } from "./shipping/played/portal/portalService";
import { createGuideDelivery } from "./shipping/played/queuedGuides";
import { listSiteServices } from "./site/siteServices";
import { createTestSwitches } from "./testSwitches";
import { createArrivals } from "./whatsapp/played/arrivals";
import { createMetaPages, META_PATH } from "./whatsapp/played/metaPages";

export interface BackendOptions {
  /** The port to listen on. 0 takes any free one. */
  port: number;
  /** The folder for the data. Without one, everything is forgotten at the end. */
  dataDir?: string;
  /** The key that encrypts the stores' secrets. Without one, nobody can read them after this backend has ended. */
  secretsKey?: string;
  /** The address to listen on. By default only this machine can connect. */
  host?: string;
  /** Beginnings of addresses that the import of catalogs may read, although they aren't public. */
  localSites?: readonly string[];
}

export interface Backend {
  /**
   * Has no slash at the end, so paths that begin with one can be appended directly.
   */
  url: string;
  database: Database;
  close(): Promise<void>;
}

/**
 * Resolves once the server listens, so callers can send requests right away. If listening fails,
 * it rejects and there is no Backend to close.
 */
export async function startBackend({
  port,
  dataDir,
  secretsKey,
  host = "127.0.0.1",
  localSites = [],
}: BackendOptions): Promise<Backend> {
  const database = await Database.open(dataDir, secretsKey);
  // Awaited before followers, schedules and services get the database, so none of them starts work
  // while older rows are still being renewed.
  await renewOlderRows(database);
  const end = new AbortController();
  const change = changeAsInCloud(database);
  const played = playServices({ change });
  const { secrets } = database;
  followWrites(
    database,
    [
      ...followers,
      ...listServiceFollowers({ services: played, secrets, signal: end.signal }),
      createGuideDelivery(end.signal),
      createArrivals(end.signal),
    ],
    end.signal,
  );
  // A copy, because the sample shop's address is pushed onto it later and the caller's list should
  // stay as it is. The surroundings hold this same array, so it has to be extended in place and
  // not replaced.
  const readableSites = [...localSites];
  const surroundings = { localSites: readableSites, signal: end.signal };
  runSchedules(database, [...schedules, ...listExpirySchedules(database)], end.signal);
  const switches = createTestSwitches(database);
  const firestore = createFirestoreService(database);
  const functions = createFunctionService(database, switches, surroundings);
  const auth = createAuthService(database);
  const files = createFileService(database);
  const carrierPortal = createCarrierPortal(database);

  const notices = { change, secrets, gateways: played.gateways };
  // The order counts, since the first matching pattern wins. A pattern must not have the g flag,
  // with which test() would remember its position from one request to the next.
  const services: [path: RegExp, service: Service][] = [
    [/^\/test\//, switches],
    [/^\/(google\.firestore\.|v1\/projects\/)/, firestore],
    [/^\/(identitytoolkit|securetoken)\.googleapis\.com\/|^\/accounts$/, auth],
    [/^\/v0\/b\//, files],
    ...listSiteServices({ ...notices, marketplace: played.marketplace, readFile: readFilesOf(database) }),
    [new RegExp(`^${SAMPLE_SHOP_PATH}`), sampleShop],
    [new RegExp(`^${SCENE_PHOTOS_PATH}`), scenePhotos],
    [new RegExp(`^${INVOICE_SERVICE_PATH}$`), createInvoiceService()],
    [new RegExp(`^${PORTAL_PATH}(/|$)`), carrierPortal],
    [
      new RegExp(`^${MARKETPLACE_PATH}(/|$)`),
      createMarketplacePages(database, { change, marketplace: played.marketplace }),
    ],
    [new RegExp(`^${META_PATH}(/|$)`), createMetaPages(database)],
    [new RegExp(`^${GATEWAY_PATH}/`), createGatewayPages(database, notices)],
    [new RegExp(`^${localFunctionsPath}/`), functions],
  ];

  const answer = async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    // Set before anything can fail, so that errors carry these headers too. Without them a page
    // from another origin couldn't read why its request was refused.
    allowOtherOrigins(request, response);
    // The exchange is created inside the try as well. Nobody awaits the promise of answer, so an
    // error that escaped would be an unhandled rejection and leave the request without an answer.
    try {
      // Browsers ask this before the actual request. It is answered for any path, even one that
      // nobody serves.
      if (request.method === "OPTIONS") {
        response.writeHead(204).end();
        return;
      }
      const exchange = new Exchange(request, response);
      const service = services.find(([path]) => path.test(exchange.path))?.[1];
      if (!service) throw new ServiceError("NOT_FOUND", `Nothing is served at ${exchange.path}.`);
      // Requests to the switches themselves are exempt, so a test can still reach them while they
      // interfere with the other services.
      if (service !== switches) await switches.interfere(exchange);
      await service.handle(exchange);
    } catch (error) {
      answerError(response, error);
    }
  };

  const server = createServer((request, response) => void answer(request, response));
  // In milliseconds. The shorter an idle connection is kept, the likelier a client sends its next
  // request just as the server closes it.
  server.keepAliveTimeout = 65_000;
  try {
    await new Promise<void>((resolve, reject) => {
      // A taken port is reported by an error event and not thrown by listen, so the event has to
      // reject the promise.
      server.once("error", reject).listen(port, host, resolve);
    });
  } catch (error) {
    await database.close();
    throw describeListenFailure(error, port);
  }

  const { port: takenPort } = server.address() as AddressInfo;
  const url = `http://${host === "0.0.0.0" ? "127.0.0.1" : host}:${takenPort}`;
  readableSites.push(url + SAMPLE_SHOP_PATH);
  // Follows only now, when the readable sites include the sample shop, whose address wasn't known
  // before.
  followWrites(database, [createImportReader(surroundings)], end.signal);
  return {
    url,
    database,
    async close() {
      // Background work is told to stop first. The server then takes no new connections, but its
      // callback waits for the open ones, so these are cut before closed is awaited; otherwise a
      // long-lived stream could hold up the end. The database closes last, because requests may
      // use it until then.
      end.abort();
      const closed = new Promise((resolve) => server.close(resolve));
      for (const [, service] of services) service.close?.();
      server.closeAllConnections();
      await closed;
      await database.close();
    },
  };
}

/**
 * Allows pages from any origin: the application is served from another port, and tests from any. Callers are identified
 * by a token, not by their page.
 */
function allowOtherOrigins(request: IncomingMessage, response: ServerResponse): void {
  const { origin, "access-control-request-headers": requestedHeaders } = request.headers;
  // Browsers refuse * for requests with credentials, so the caller's own origin is returned. The
  // requested headers are returned below for the same reason.
  response.setHeader("Access-Control-Allow-Origin", origin ?? "*");
  response.setHeader("Access-Control-Allow-Credentials", "true");
  response.setHeader("Access-Control-Allow-Methods", "GET, POST, PUT, PATCH, DELETE, OPTIONS");
  response.setHeader("Access-Control-Allow-Headers", requestedHeaders ?? "*");
  response.setHeader("Access-Control-Max-Age", "3600");
  // Pages can read only a few basic headers of an answer from another origin unless the others are
  // named here.
  response.setHeader(
    "Access-Control-Expose-Headers",
    "X-HTTP-Session-Id, X-Goog-Upload-URL, X-Goog-Upload-Status, X-Goog-Upload-Size-Received, X-Goog-Upload-Chunk-Granularity",
  );
  // The answer differs by origin, so a cache must not give one origin's answer to another.
  response.setHeader("Vary", "Origin");
}

/**
 * Only a taken port gets a text of its own, with the original error as its cause. Other errors are
 * returned unchanged, and a thrown value that isn't an Error is wrapped in one.
 */
function describeListenFailure(error: unknown, port: number): Error {
  if (error instanceof Error && "code" in error && error.code === "EADDRINUSE") {
    return new Error(`Port ${port} is taken. Stop the program that uses it, or choose another port.`, {
      cause: error,
    });
  }
  return error instanceof Error ? error : new Error(String(error));
}
