import type { AccessCase } from "./accessCases";
import { findBorder, listVisitors, ownerOf } from "./accessCases";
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

/**
 * Lists the cases. Each use has a file of its own. With `isShort`, only the visitors at a row's border ask, and
 * everybody for the first row.
 */
export const listFileCases = ({ isShort = false } = {}): FileCase[] =>
  fileRows.flatMap(([use, files, who], index) =>
    files.split(" ").flatMap((file) =>
      (isShort && index > 0 ? findBorder(who) : visitorNames).flatMap((visitor) =>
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
