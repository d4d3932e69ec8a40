import { readdirSync, readFileSync } from "node:fs";
import { parseSync } from "vite";
import { expect, test } from "vitest";

/** What only the makers of Quorvi know. Shopkeepers and buyers read what it means for them. */
const MAKERS_WORDS = /\b(?:firestore|storage|endpoint|snapshot|backend|outbox|listener|polling|cach[eé])s?(?![\w-])/i;

/** Pages and windows, and the files that hold nothing but their texts. */
const isScreen = (path: string) => /(?:\.tsx|Texts?\.ts)$/.test(path) && !path.includes(".test.");

test("no screen speaks of what Quorvi is made of", () => {
  const found = readdirSync("src", { recursive: true, encoding: "utf8" })
    .filter(isScreen)
    .flatMap((path) => {
      const source = readFileSync(`src/${path}`, "utf8");
      const texts = MAKERS_WORDS.test(source) ? [...listTexts(parseSync(path, source).program)] : [];
      return texts.filter((text) => MAKERS_WORDS.test(text)).map((text) => [path, text]);
    });
  expect(found).toEqual([]);
});

/** All texts of more than one word in a file's syntax tree, but for imports and what goes to the console. */
function* listTexts(node: unknown): Generator<string> {
  if (typeof node !== "object" || node === null) return;
  const { type, value, callee } = node as { type?: string; value?: unknown; callee?: { object?: { name?: string } } };
  if (callee?.object?.name === "console") return;
  const text = type === "TemplateElement" ? (value as { cooked: string }).cooked : value;
  if (typeof text === "string" && /\S\s+\S/.test(text)) yield text.replace(/\s+/g, " ").trim();
  for (const part of Object.values(node)) yield* listTexts(part);
}
