/*
 * Walks through nested records and lists the pictures and files in them, either embedded as data
 * URLs or named by an address. The walk keeps the path to the current value, and each text it
 * meets is judged by its content and, for addresses, by that path as well.
 */
import { formatPath } from "./backupRedaction";

interface BackupAsset {
  path: string;
  strategy: "embedded" | "reference";
  contentType: string;
  sizeBytes: number;
  locator: string;
}

const EMBEDDED = /^\s*data:image\//i;
const ADDRESS = /^\s*(https?:\/\/|blob:|file:|capacitor:|content:)/i;
/**
 * Tested against the whole path, so a parent's name can also mark an address as media.
 */
const MEDIA_PLACE = /image|photo|logo|avatar|media|asset|file|document|receipt|attachment|thumbnail|cover/i;

/** Each picture and file that the records hold or name, and where. */
export function collectBackupAssetReferences(data: object): BackupAsset[] {
  const assets: BackupAsset[] = [];
  // One array serves the whole walk: each step pushes before its visit and pops after it, so a
  // path must be turned into text during the visit.
  const path: (string | number)[] = [];
  const visit = (value: unknown): void => {
    if (typeof value === "string") {
      const asset = describeAsset(value, path);
      if (asset) assets.push(asset);
    } else if (Array.isArray(value)) {
      for (const [place, item] of value.entries()) step(place, item);
    } else if (typeof value === "object" && value !== null) {
      for (const [name, member] of Object.entries(value)) step(name, member);
    }
  };
  const step = (name: string | number, value: unknown) => {
    path.push(name);
    visit(value);
    path.pop();
  };
  visit(data);
  return assets;
}

function describeAsset(text: string, steps: (string | number)[]): BackupAsset | null {
  if (EMBEDDED.test(text)) {
    const dataUrl = text.trim();
    const contentType = dataUrl.slice("data:".length).split(/[;,]/, 1)[0] ?? "";
    // Counts the bytes of the whole data URL, not of the decoded picture:
    // "data:image/png;base64,AAAA" counts 26.
    const sizeBytes = new Blob([dataUrl]).size;
    return { path: formatPath(steps), strategy: "embedded", contentType, sizeBytes, locator: "" };
  }
  if (!ADDRESS.test(text)) return null;
  const path = formatPath(steps);
  // An address under "image" is listed; the same address under "website" is not.
  if (!MEDIA_PLACE.test(path)) return null;
  return { path, strategy: "reference", contentType: "", sizeBytes: 0, locator: text.trim() };
}
