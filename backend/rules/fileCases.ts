import type { AccessCase } from "./accessCases";
import { listVisitors, ownerOf } from "./accessCases";
import { visitorNames } from "./accessTable";
import { fileRows } from "./fileTable";

export type FileUse = "read" | "add" | "replace" | "remove";

export interface FileCase extends AccessCase {
  use: FileUse;
  path: string;
  /** The account that the file is uploaded for. */
  ownerUid: string;
}

const WRITES: FileUse[] = ["add", "replace", "remove"];

/** Each use has a file of its own. */
export const listFileCases = (): FileCase[] =>
  fileRows.flatMap(([use, files, who]) =>
    files.split(" ").flatMap((file) =>
      visitorNames.flatMap((visitor) =>
        (use === "write" ? WRITES : [use]).map((use): FileCase => {
          const ownerUid = ownerOf(visitor);
          return {
            what: `${use} ${file}`,
            visitor,
            isExpected: listVisitors(who).includes(visitor),
            use,
            path: `${file.replace("<owner>", ownerUid)}-${visitor}-${use}`,
            ownerUid,
          };
        }),
      ),
    ),
  );
