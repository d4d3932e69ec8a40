/*
 * Tests how the backend starts and how it answers requests that no service can handle. The first
 * tests share one backend on a free port, and the last starts another in a process of its own.
 */
import { execFile } from "node:child_process";
import { request } from "node:http";
import { promisify } from "node:util";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Backend, startBackend } from "./startBackend";

let backend: Backend;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

test("a taken port is named in a sentence", async () => {
  const port = Number(new URL(backend.url).port);
  await expect(startBackend({ port })).rejects.toThrow(`Port ${port} is taken.`);
});

// The path /accounts is served, so the 400 comes from the host and not from a missing service.
test.each([
  { what: "an address that nobody serves", path: "//", host: "localhost", status: 404 },
  { what: "a host that is none", path: "/accounts", host: "a b", status: 400 },
])("a request with $what is answered with $status", async ({ path, host, status }) => {
  const { port } = new URL(backend.url);
  const answered = await new Promise((resolve, reject) => {
    const sent = request({ host: "127.0.0.1", port, path, headers: { host } }, ({ statusCode }) => resolve(statusCode));
    sent.on("error", reject).end();
  });
  expect(answered).toBe(status);
});

test("it starts in plain Node, which knows none of the site's build settings", async () => {
  // The child has to end by itself with exit code 0, or execFile's promise doesn't resolve. The
  // import is relative to the working directory, so the tests have to run from the project's root.
  const program = `await (await (await import("./backend/startBackend.ts")).startBackend({ port: 0 })).close()`;
  await promisify(execFile)(process.execPath, ["--import", "tsx", "--input-type=module", "--eval", program]);
});
