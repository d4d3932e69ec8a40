import { rm } from "node:fs/promises";
import type { TestProject } from "vitest/node";
import { buildFor, describeBuild } from "../builtSite";
import { listDisabledFeatures } from "../launchBrowser";
import { choosePorts, startEmulators } from "./emulators";
import { openFront } from "./front";

/** Runs the site, its functions and its rules on Google's emulators, as they would be deployed. */
export default async function setUp(project: TestProject): Promise<() => Promise<void>> {
  const folder = `node_modules/.test-cloud-${process.pid}`;
  const ports = await choosePorts();
  const front = await openFront(ports);
  const functions = { configFile: "cloud/vite.config.ts", build: { outDir: `${folder}/functions` } };
  await buildFor(front.url, describeBuild(folder), functions);
  const stopEmulators = await startEmulators(folder, ports);
  project.provide("disabledFeatures", await listDisabledFeatures());
  project.provide("siteFolder", folder);
  project.provide("siteUrl", `http://127.0.0.1:${ports.hosting}`);
  project.provide("backendUrl", front.url);
  return async () => {
    await front.close();
    await stopEmulators();
    await rm(folder, { recursive: true });
  };
}
