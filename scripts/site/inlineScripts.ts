import type { Plugin, ResolvedConfig } from "vite";
import { bundleScript } from "./bundleScript.ts";

const INLINE_SCRIPT = /<script data-inline src="\/(.+?)"><\/script>/g;
/** One space does as well on the way. */
const SPACE_AND_COMMENTS = /(\s|<!--.*?-->|\/\*.*?\*\/)+/g;

/** Writes the scripts that the page marks with `data-inline` into the page itself: they run before its first frame. */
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
