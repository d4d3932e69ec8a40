import type { TableReader } from "../draft";
import { type ErrorStatus, ServiceError, toServiceError } from "../errors";
import { isRecord } from "../exchange";
import { mayReadDocument } from "../rights/documentAccess";
import type { Visitor } from "../rights/storeAccess";
import type { Channel, ChannelStream } from "./channelSession";
import { type Commit, documentText } from "./commit";
import { readTime } from "./documents";
import type { ResultChange } from "./liveResult";
import { readTarget, type Target } from "./targets";

/** The numbers by which the protocol says why a target is refused. */
const STATUS_NUMBERS: Record<ErrorStatus, number> = {
  CANCELLED: 1,
  INVALID_ARGUMENT: 3,
  DEADLINE_EXCEEDED: 4,
  NOT_FOUND: 5,
  ALREADY_EXISTS: 6,
  PERMISSION_DENIED: 7,
  RESOURCE_EXHAUSTED: 8,
  FAILED_PRECONDITION: 9,
  ABORTED: 10,
  OUT_OF_RANGE: 11,
  UNIMPLEMENTED: 12,
  INTERNAL: 13,
  UNAVAILABLE: 14,
  UNAUTHENTICATED: 16,
};

/** Everything that one client listens to. The client gets all documents of a commit together, with one read time. */
export class ListenStream implements ChannelStream {
  private readonly targets = new Map<number, Target>();

  constructor(
    private readonly visitor: Visitor & { reader: TableReader },
    private readonly channel: Channel,
    readonly close: () => void,
  ) {}

  receive({ addTarget, removeTarget }: Record<string, unknown>): void {
    if (isRecord(addTarget) && typeof addTarget.targetId === "number") {
      this.addTarget(addTarget.targetId, addTarget);
    } else if (typeof removeTarget === "number") {
      this.targets.delete(removeTarget);
      this.sendTargetChange("REMOVE", removeTarget);
    } else {
      throw new ServiceError("INVALID_ARGUMENT", "A client adds a target or removes one.");
    }
  }

  showCommit(commit: Commit): void {
    let hasNews = false;
    for (const [targetId, target] of this.targets) {
      this.guard(targetId, () => {
        const changes = commit.changesIn(target.collection);
        const news = changes ? target.result.follow(changes) : [];
        // As in the cloud, a client that lost the right to read learns so with the next change.
        if (news.length > 0) target.requireReadable(this.visitor);
        for (const change of news) this.sendDocument(targetId, target, change, commit.textOf);
        hasNews ||= news.length > 0;
      });
    }
    if (hasNews) this.finishSnapshot();
  }

  /**
   * Sends the whole result each time, since a client that comes back after a while may hold documents that no longer
   * exist.
   */
  private addTarget(targetId: number, description: Record<string, unknown>): void {
    this.sendTargetChange("ADD", targetId);
    this.guard(targetId, () => {
      const target = readTarget(this.visitor.reader, description);
      target.requireReadable(this.visitor);
      this.sendTargetChange("RESET", targetId);
      for (const change of target.result.read()) this.sendDocument(targetId, target, change, documentText);
      this.sendTargetChange("CURRENT", targetId, { resumeToken: Buffer.from(this.readTime).toString("base64") });
      this.finishSnapshot();
      this.targets.set(targetId, target);
    });
  }

  /** An error in one target ends only that target. */
  private guard(targetId: number, action: () => void): void {
    try {
      action();
    } catch (error) {
      const { status, message } = toServiceError(error);
      this.targets.delete(targetId);
      this.sendTargetChange("REMOVE", targetId, { cause: { code: STATUS_NUMBERS[status], message } });
    }
  }

  private sendDocument(
    targetId: number,
    { root, collection }: Target,
    { id, document, belongs }: ResultChange,
    textOf: typeof documentText,
  ): void {
    const path = `${collection}/${id}`;
    const name = `${root}/${path}`;
    const removedTargetIds = [targetId];
    if (!document) {
      this.send({ documentDelete: { document: name, readTime: this.readTime, removedTargetIds } });
    } else if (belongs) {
      this.channel.send(`{"documentChange":{"document":${textOf(name, document)},"targetIds":[${targetId}]}}`);
    } else if (mayReadDocument(this.visitor, path, document)) {
      // The document is sent too, since the SDK would otherwise ask for it: it only has an old state.
      this.channel.send(`{"documentChange":{"document":${textOf(name, document)},"removedTargetIds":[${targetId}]}}`);
    } else {
      this.send({ documentRemove: { document: name, removedTargetIds } });
    }
  }

  /** Completes a snapshot for all targets at once. Only then does the SDK show what it received. */
  private finishSnapshot(): void {
    this.send({ targetChange: { targetChangeType: "NO_CHANGE", targetIds: [], readTime: this.readTime } });
  }

  private sendTargetChange(targetChangeType: string, targetId: number, details: object = {}): void {
    this.send({ targetChange: { targetChangeType, targetIds: [targetId], ...details } });
  }

  private send(message: object): void {
    this.channel.send(JSON.stringify(message));
  }

  private get readTime(): string {
    return readTime(this.visitor.reader);
  }
}
