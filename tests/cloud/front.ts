import { request as ask, createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { initializeApp } from "firebase-admin/app";
import { getFirestore } from "firebase-admin/firestore";
import { getStorage } from "firebase-admin/storage";
import { renderAccountChooser } from "../../backend/auth/accountChooserPage";
import { accountUid } from "../../backend/auth/samplePeople";
import { Exchange } from "../../backend/exchange";
import { addSampleStore } from "../../backend/sampleStore";
import { addSampleRestaurant } from "../../backend/samples/restaurant/sampleRestaurant";
import { SecretBox } from "../../backend/secretBox";
import { CloudDatabase } from "../../cloud/database/cloudDatabase";
import { BucketFiles } from "../../cloud/files/bucketFiles";
import { localWebConfig } from "../../src/core/settings/localProject";
import type { Person } from "../signIn";
import type { EmulatorPorts } from "./emulators";

export interface Front {
  url: string;
  close(): Promise<void>;
}

/**
 * Combines Google's emulators under one address, like the local backend. So a site that was built for the local backend
 * uses a project's functions and rules. It also provides the page for choosing an account, which the emulators lack.
 */
export async function openFront(ports: EmulatorPorts): Promise<Front> {
  const findPlace = (path: string) => {
    if (/^\/(identitytoolkit|securetoken)\.googleapis\.com\//.test(path)) return "auth";
    if (/^\/(google\.firestore\.|v1\/projects\/)/.test(path)) return "firestore";
    return path.startsWith("/v0/b/") ? "storage" : "functions";
  };

  const passOn = (request: IncomingMessage, response: ServerResponse) => {
    const { url = "", method, headers } = request;
    const place = findPlace(url);
    const port = ports[place];
    // The emulator requires a key, but accepts any. The application sends none to a local backend.
    const path = place === "auth" && !/[?&]key=/.test(url) ? `${url}${url.includes("?") ? "&" : "?"}key=local` : url;
    const host = `127.0.0.1:${port}`;
    // Each request gets a connection of its own. If one were reused that the emulator has just closed, the client's
    // would break, too.
    const line = { host: "127.0.0.1", port, agent: false };
    const onward = ask({ ...line, path, method, headers: { ...headers, host } }, (answer) => {
      response.writeHead(answer.statusCode ?? 500, answer.headers);
      // Clients that listen for changes wait for the headers, so these are sent before there is any data.
      response.flushHeaders();
      answer.on("error", () => response.destroy());
      answer.pipe(response);
    });
    onward.on("error", () => response.destroy());
    response.on("error", () => onward.destroy()).on("close", () => onward.destroy());
    request.on("error", () => onward.destroy());
    request.pipe(onward);
  };

  const addStores = openSampleStores(ports);
  const server = createServer((request, response) => {
    const { pathname, searchParams } = new URL(request.url ?? "", "http://localhost");
    if (pathname === "/accounts") return new Exchange(request, response).answerPage(renderAccountChooser(searchParams));
    const addStore = addStores[pathname];
    if (addStore) return void addStore(new Exchange(request, response));
    passOn(request, response);
  });
  server.keepAliveTimeout = 65_000;
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async close() {
      const closed = new Promise((resolve) => server.close(resolve));
      server.closeAllConnections();
      await closed;
    },
  };
}

/** Returns the switches with which tests get an owner with a sample store, by their address. */
function openSampleStores(ports: EmulatorPorts): Record<string, (exchange: Exchange) => Promise<void>> {
  const { projectId } = localWebConfig;
  process.env.FIRESTORE_EMULATOR_HOST = `127.0.0.1:${ports.firestore}`;
  process.env.FIREBASE_STORAGE_EMULATOR_HOST = `127.0.0.1:${ports.storage}`;
  const app = initializeApp({ projectId });
  const files = new BucketFiles(getStorage(app));
  const database = new CloudDatabase(getFirestore(app), { files });
  const store = { change: database.change.bind(database), secrets: new SecretBox("only-here") };

  const answerWith = (addStore: (owner: Person & { uid: string }) => Promise<void>) => async (exchange: Exchange) => {
    const { email, name: displayName } = (await exchange.readJson()) as { email: string; name: string };
    const localId = accountUid(email);
    const person = { email, displayName };
    const providerUserInfo = [{ providerId: "google.com", rawId: email, ...person }];
    const users = [{ localId, ...person, emailVerified: true, providerUserInfo }];
    await fetch(
      `http://127.0.0.1:${ports.auth}/identitytoolkit.googleapis.com/v1/projects/${projectId}/accounts:batchCreate`,
      {
        method: "POST",
        headers: { Authorization: "Bearer owner", "Content-Type": "application/json" },
        body: JSON.stringify({ allowOverwrite: true, users }),
      },
    );
    await addStore({ uid: localId, email, name: displayName });
    exchange.answerJson({});
  };
  return {
    "/test/add-sample-store": answerWith((owner) => addSampleStore(store, owner)),
    "/test/add-sample-restaurant": answerWith((owner) => addSampleRestaurant(store, owner)),
  };
}
