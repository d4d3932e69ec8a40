import type { TableReader } from "../draft";
import type { DocumentChange } from "./commit";
import { readDocument } from "./documents";
import type { LiveResult, ResultChange } from "./liveResult";
import { compareIn, type Match, matchDocument, type Query, runQuery, takeFirst } from "./query";

/**
 * The result of a query with a limit. The query is only run again when a document leaves a gap that others may fill.
 */
export class LimitedResult implements LiveResult {
  private members: Match[] = [];

  constructor(
    private readonly reader: TableReader,
    private readonly query: Query,
  ) {}

  read(): ResultChange[] {
    this.members = runQuery(this.reader, this.query);
    return this.members.map(({ id, document }) => ({ id, document, belongs: true }));
  }

  follow(changes: DocumentChange[]): ResultChange[] {
    const earlier = new Map(this.members.map(({ id, document }) => [id, document]));
    this.members = this.membersAfter(changes);
    const entered = this.members.filter(({ id, document }) => earlier.get(id) !== document);
    for (const { id } of this.members) earlier.delete(id);
    const left = [...earlier.keys()];
    return [
      ...entered.map(({ id, document }) => ({ id, document, belongs: true })),
      ...left.map((id) => ({
        id,
        belongs: false,
        document: readDocument(this.reader, `${this.query.collection}/${id}`),
      })),
    ];
  }

  private membersAfter(changes: DocumentChange[]): Match[] {
    const { members, query } = this;
    const compare = compareIn(query);
    const changed = new Set(changes.map(({ id }) => id));
    const candidates = members.filter(({ id }) => !changed.has(id));
    for (const { id, after } of changes) {
      const match = after && matchDocument(query, id, after);
      if (match) candidates.push(match);
    }
    const last = members.at(-1);
    if (!last || members.length < query.limit) return takeFirst(candidates, query.limit, compare);
    // All other documents come after the last member.
    const ahead = candidates.filter((candidate) => compare(candidate, last) <= 0);
    return ahead.length >= query.limit ? takeFirst(ahead, query.limit, compare) : runQuery(this.reader, query);
  }
}
