import type { BrowserContext } from 'playwright-core';

type Headers = Record<string, string[]>;
export type HeadersListener = (
  details: { readonly url: string; readonly responseHeaders: Headers },
  change: (response: { readonly responseHeaders?: Headers }) => void,
) => void;

/** Lets the host change the headers with which documents arrive. Those of other files change nothing here. */
export async function changeHeaders(context: BrowserContext, listener: HeadersListener): Promise<void> {
  const devTools = await context.browser()?.newBrowserCDPSession();
  devTools?.on('Fetch.requestPaused', ({ requestId, request, responseStatusCode = 200, responseHeaders }) => {
    const headers: Headers = {};
    for (const { name, value } of responseHeaders ?? []) {
      headers[name] = [...(headers[name] ?? []), value];
    }
    listener({ url: request.url, responseHeaders: headers }, ({ responseHeaders: changed = headers }) => {
      const answer = async () => {
        // The browser reads the policies of a document only from a new answer, not from changed headers.
        const { body, base64Encoded } = await devTools.send('Fetch.getResponseBody', { requestId });
        await devTools.send('Fetch.fulfillRequest', {
          requestId,
          responseCode: responseStatusCode,
          responseHeaders: Object.entries(changed).flatMap(([name, values]) =>
            values.map((value) => ({ name, value })),
          ),
          body: base64Encoded ? body : Buffer.from(body).toString('base64'),
        });
      };
      // Redirections have no body, and pages may have been left meanwhile.
      answer().catch(() => devTools.send('Fetch.continueRequest', { requestId }).catch(() => undefined));
    });
  });
  await devTools?.send('Fetch.enable', {
    patterns: [{ urlPattern: 'http*', resourceType: 'Document', requestStage: 'Response' }],
  });
}
