import { escapeHtml } from "../escapeHtml";
import { toText } from "../text";

const ALIGNMENT_MARK = /^\[(\/?)(left|center|justify)\]$/i;

/**
 * Texts from before there was an editor, with the few marks that people gave them:
 *
 *     [center]            what follows is centred, until [/center]
 *     **Tueste medio**    bold; with one star italic
 *     - Panela            an item of a list
 */
export function lightMarkdownToHtml(text: unknown): string {
  const blocks: string[] = [];
  let items: string[] = [];
  let alignment = "left";
  const endList = () => {
    if (items.length) blocks.push(`<ul>${items.join("")}</ul>`);
    items = [];
  };
  for (const line of toText(text).split(/\r\n?|\n/)) {
    const trimmed = line.trim();
    if (trimmed.startsWith("- ")) {
      items.push(`<li>${formatLine(trimmed.slice(2))}</li>`);
      continue;
    }
    endList();
    const [mark, isEnd, name = ""] = ALIGNMENT_MARK.exec(trimmed) ?? [];
    if (mark) alignment = isEnd ? "left" : name.toLowerCase();
    else blocks.push(`<p style="text-align: ${alignment}">${trimmed ? formatLine(line) : "<br>"}</p>`);
  }
  endList();
  return blocks.join("");
}

/** A star between two numbers or letters is no mark: "Caja de 20*30*40 cm". */
const ITALIC = /(^|[^\p{L}\p{N}*])\*(?!\s)([^*]*[^*\s])\*(?![\p{L}\p{N}*])/gu;

function formatLine(line: string): string {
  return escapeHtml(line)
    .replace(/\*\*([^*]+)\*\*/g, "<strong>$1</strong>")
    .replace(ITALIC, "$1<em>$2</em>");
}
