import type { Plugin, ResolvedConfig } from "vite";
import { bundleScript } from "./bundleScript.ts";

const INLINE_SCRIPT = /<script data-inline src="\/(.+?)"><\/script>/g;
/** What can be replaced by a single space to make the page smaller. */
const SPACE_AND_COMMENTS = /(\s|<!--.*?-->|\/\*.*?\*\/)+/g;

/**
 * Writes the scripts that are marked with `data-inline` into the page itself, so that they run before it is first
 * drawn.
 */
export function inlineScripts(): Plugin {
  let config: ResolvedConfig;
  return {
    name: "quorvi:inline-scripts",
    configResolved(resolved) {
      config = resolved;
    },
    transformIndexHtml: {
      order: "pre",
      async handler(html) {
        const files = [...html.matchAll(INLINE_SCRIPT)].map(([, file = ""]) => file);
        const scripts = await Promise.all(files.map((file) => bundleScript(file, config)));
        const page = html.replace(SPACE_AND_COMMENTS, " ");
        return page.replace(INLINE_SCRIPT, () => `<script>${scripts.shift()?.trim()}</script>`);
      },
    },
  };
}
