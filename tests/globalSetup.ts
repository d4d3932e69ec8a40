import type { TestProject } from "vitest/node";
import { serveBuiltSite } from "./builtSite";
import { listDisabledFeatures } from "./launchBrowser";

/** Starts one backend and one site for all browser tests. Each test uses its own accounts. */
export default async function setUp(project: TestProject): Promise<() => Promise<void>> {
  const folder = `node_modules/.test-site-${process.pid}`;
  const site = await serveBuiltSite({ folder, extraPages: ["kit/index.html"] });
  project.provide("disabledFeatures", await listDisabledFeatures());
  project.provide("siteFolder", folder);
  project.provide("siteUrl", site.url);
  project.provide("backendUrl", site.backend.url);
  return site.close;
}
