import type { Browser } from "playwright-core";
import type { Database } from "../backend/database";

export interface BenchTools {
  browser: Browser;
  siteUrl: string;
  backendUrl: string;
  /** What the cloud holds. */
  database: Database;
}

interface Times {
  ours: number[];
  baseline: number[];
  /** The same where React draws the very elements that the act leaves, with no component of ours: the rest is our own work. */
  bareReact?: number[];
}

/** A figure is a ratio: what Quorvi takes against a bare baseline, both taken in the same run, by turns. */
export interface Figure {
  name: string;
  unit: "ms" | "KB";
  measure(tools: BenchTools): Promise<Times>;
}

export function median(values: number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  return sorted[Math.floor(sorted.length / 2)] ?? Number.NaN;
}
