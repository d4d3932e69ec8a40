/** The parts of `XMLHttpRequest` that the cloud's SDK uses, based on `fetch`. */
export class FetchedRequest extends EventTarget {
  readonly upload = new EventTarget();
  readyState = 0;
  status = 0;
  statusText = "";
  responseType: XMLHttpRequestResponseType = "";
  response: unknown = "";
  onreadystatechange: (() => void) | null = null;
  #url = "";
  #method = "";
  #answerHeaders = new Headers();
  readonly #headers = new Headers();
  readonly #abortion = new AbortController();

  get responseText(): string {
    return String(this.response);
  }

  open(method: string, url: string): void {
    [this.#method, this.#url] = [method, url];
    this.#changeState(1);
  }

  setRequestHeader(name: string, value: string): void {
    this.#headers.append(name, value);
  }

  getResponseHeader(name: string): string | null {
    return this.#answerHeaders.get(name);
  }

  getAllResponseHeaders(): string {
    return [...this.#answerHeaders].map(([name, value]) => `${name}: ${value}\r\n`).join("");
  }

  async send(body?: BodyInit | null): Promise<void> {
    const { signal } = this.#abortion;
    try {
      const answer = await fetch(this.#url, { method: this.#method, headers: this.#headers, body, signal });
      const content = await this.#read(answer);
      this.#answerHeaders = answer.headers;
      Object.assign(this, { status: answer.status, statusText: answer.statusText, response: content });
      this.#end("load");
    } catch {
      this.#end(signal.aborted ? "abort" : "error");
    }
  }

  abort(): void {
    this.#abortion.abort();
  }

  #read(answer: Response): Promise<unknown> {
    if (this.responseType === "arraybuffer") return answer.arrayBuffer();
    return this.responseType === "blob" ? answer.blob() : answer.text();
  }

  #end(event: "load" | "abort" | "error"): void {
    this.#changeState(4);
    this.dispatchEvent(new Event(event));
    this.dispatchEvent(new Event("loadend"));
  }

  #changeState(state: number): void {
    this.readyState = state;
    this.onreadystatechange?.();
  }
}
