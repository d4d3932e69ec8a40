import type { Plugin } from "vite";

/**
 * Writes each height that follows the browser's own bars (`100dvh`) a second time, as a plain one (`100vh`). Tablets that
 * stay at Android 6, as in many kitchens, and iPhones before iOS 15.4 know only these, and without its height the whole
 * application is a blank page there.
 */
export function olderHeights(): Plugin {
  return {
    name: "quorvi:older-heights",
    apply: "build",
    generateBundle: {
      // Runs last, since making the files small removes what newer browsers don't need.
      order: "post",
      handler(_, bundle) {
        for (const file of Object.values(bundle)) {
          if (file.type !== "asset" || !file.fileName.endsWith(".css")) continue;
          file.source = addOlderHeights(Buffer.from(file.source).toString("utf8"));
        }
      },
    },
  };
}

/** Leaves out variables, of which only the last value would count. */
const HEIGHT = /(?<=[{;])(?!--)[\w-]+:[^;{}]*\d[dls]vh\b[^;{}]*(?=[;}])/g;

/** Browsers skip a value that they don't know, so that the one before it holds. */
export const addOlderHeights = (styles: string): string =>
  styles.replace(HEIGHT, (height) => `${height.replace(/(\d)[dls]vh\b/g, "$1vh")};${height}`);
