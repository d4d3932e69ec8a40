import type { Browser } from "playwright-core";
import type { Database } from "../backend/database";

export interface BenchTools {
  browser: Browser;
  siteUrl: string;
  backendUrl: string;
  /** The database of the cloud. */
  database: Database;
}

interface Times {
  ours: number[];
  baseline: number[];
  /** The times when React draws the same elements without any of our components. The difference is our own code. */
  bareReact?: number[];
}

/** A figure compares what Quorvi takes with a bare baseline. Both are measured alternately in the same run. */
export interface Figure {
  name: string;
  unit: "ms" | "KB" | "MB";
  measure(tools: BenchTools): Promise<Times>;
}

export function median(values: number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  return sorted[Math.floor(sorted.length / 2)] ?? Number.NaN;
}
