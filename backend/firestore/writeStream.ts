import type { Caller } from "../auth/tokens";
import type { Database } from "../database";
import type { TableDraft } from "../draft";
import { ServiceError, toServiceError } from "../errors";
import type { Channel, ChannelStream } from "./channelSession";
import { requireRequestSize } from "./requestSize";
import { applyWrites, type CommitAnswer } from "./writes";

/** The SDK requires this token and sends it back. Nothing depends on it here. */
const STREAM_TOKEN = Buffer.from("stream").toString("base64");

/** Carries out one client's commits. They are answered in order, each once it is on disk. */
export class WriteStream implements ChannelStream {
  /** The writes of a refused commit. They are judged again when their change runs again. */
  private refused: unknown;

  constructor(
    private readonly database: Database,
    private readonly caller: Caller | undefined,
    private readonly channel: Channel,
  ) {}

  receive({ writes }: Record<string, unknown>, bytes: number): void {
    if (writes === undefined) {
      this.send({ streamId: "stream", streamToken: STREAM_TOKEN });
      return;
    }
    this.database
      .change((draft) => this.commit(draft, writes, bytes))
      .then(
        (answer) => this.send({ streamToken: STREAM_TOKEN, ...answer }),
        (error: unknown) => this.channel.fail(toServiceError(error)),
      );
  }

  /**
   * Carries out a commit. After a refusal the client sends all later ones again, so none of those may be carried out
   * now.
   */
  private commit(draft: TableDraft, writes: unknown, bytes: number): CommitAnswer {
    if (this.refused !== undefined && this.refused !== writes)
      throw new ServiceError("CANCELLED", "An earlier commit of this stream was refused.");
    try {
      requireRequestSize(bytes);
      const answer = applyWrites(draft, this.caller, writes);
      this.refused = undefined;
      return answer;
    } catch (error) {
      this.refused = writes;
      throw error;
    }
  }

  private send(message: object): void {
    this.channel.send(JSON.stringify(message));
  }
}
