// `npm run dev`: the client's files come from the development server, everything else from the service. The
// outbox isn't passed on, because other pages on this machine can read what the development server serves.
const target = `http://localhost:${process.env.SERVICE_PORT ?? 7400}`;

export default {
  '/api': { target, ws: true },
  '/adminapi': { target },
  '/auditapi': { target },
  '/version.txt': { target },
  // The addresses of the client kit for feature flags.
  '/sdk': { target },
  '/events': { target },
  // A regular expression, since the question mark of a plain address would be taken for a wildcard.
  '^/\\?id_token=': { target, ws: true },
};
