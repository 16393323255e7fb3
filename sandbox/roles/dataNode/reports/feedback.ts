/*
 * Takes in problem reports and answers about reviews, and keeps both in memory for as long as the
 * role lives. A report comes in two steps: a POST stores its text and answers with one signed
 * address per file, then a PUT to such an address brings the content. Both steps end by dropping
 * the oldest reports above the limits. Lists are read back through `requireOwnOrigin`, while
 * posting needs no such check.
 */
import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import { requireOwnOrigin } from '../../../server/origins';
import { RequestError, takeUpTo, type Role, type SandboxRequest } from '../../../server/routes';

const reportsPath = '/services/v1/issue-reporting';
const reviewPath = '/services/appreview/feedback';
const uploadTimeMs = 15 * 60_000;
/**
 * The limit holds for reports and for reviews, each counted on its own.
 */
const mostKept = 50;
const largestFileBytes = 32 * 1024 * 1024;
/**
 * Content lies in memory, and this is room for four files of the largest size.
 */
const mostKeptBytes = 128 * 1024 * 1024;
const leastSessionsPerDay = 0.3;

const reportShape = v.object({
  description: v.pipe(v.string(), v.nonEmpty(), v.maxLength(100_000)),
  metadata: v.record(v.string(), v.unknown()),
  files: v.pipe(
    v.array(v.object({ filename: v.string(), mimeType: v.optional(v.string(), '') })),
    v.maxLength(5),
  ),
});

/**
 * A stored file has a signature from the start, but `content` only after its upload.
 */
interface Report extends Omit<v.InferOutput<typeof reportShape>, 'files'> {
  id: string;
  receivedAt: number;
  files: { filename: string; mimeType: string; signature: string; content?: Buffer }[];
}

const getFileAddress = ({ origin }: SandboxRequest, { id }: Report, index: number) =>
  `${origin}${reportsPath}/${id}/files/${index}`;

/** What users tell the makers: reports of problems with their files, and the answers to the request for a review. */
export const feedback: Role = ({ now }) => {
  const reports: Report[] = [];
  const reviews: unknown[] = [];

  // One report stays whatever its size: five files of 32 MB are 160 MB, above the limit, and are
  // still kept. Bytes are counted anew in each round, since every dropped report changes the sum.
  function forgetOldest() {
    const countBytes = () =>
      reports.flatMap(({ files }) => files).reduce((sum, { content }) => sum + (content?.length ?? 0), 0);
    while (reports.length > mostKept || (reports.length > 1 && countBytes() > mostKeptBytes)) reports.shift();
  }

  function findFile({ params }: SandboxRequest) {
    const report = reports.find(({ id }) => id === params.id);
    // An index that is no number finds nothing, just like one past the end, and both give 404.
    const file = report?.files[Number(params.index)];
    if (!report || !file) throw new RequestError(404, 'There is no such file of a report');
    return { report, file };
  }

  return {
    // A missing count is read as 0 and an unreadable one as `NaN`; neither reaches 0.3, so the
    // result is false.
    [`GET ${reviewPath}`]: ({ query }) => ({
      body: { result: Number(query.get('sessionsPerDay')) >= leastSessionsPerDay },
    }),
    [`POST ${reviewPath}`]: ({ json }) => {
      // `push` returns the new length, so the 51st review drops the first.
      if (reviews.push(json()) > mostKept) reviews.shift();
      return {};
    },
    [`GET ${reviewPath}/received`]: ({ headers }) => {
      requireOwnOrigin(headers);
      return { body: reviews };
    },

    [`POST ${reportsPath}`]: (request) => {
      const { success, output } = v.safeParse(reportShape, request.json());
      if (!success) throw new RequestError(400, 'Expected a description, metadata and at most five files');
      const files = output.files.map((file) => ({ ...file, signature: randomUUID() }));
      // The report holds the very file objects made above, with their signatures, against which a
      // later upload is compared.
      const report = { ...output, id: randomUUID(), receivedAt: now(), files };
      reports.push(report);
      forgetOldest();
      const signed = files.map(({ signature }, index) => ({
        signedUrl: `${getFileAddress(request, report, index)}?signature=${signature}`,
      }));
      return { body: { files: signed } };
    },
    [`GET ${reportsPath}`]: (request) => {
      requireOwnOrigin(request.headers);
      // Signatures are left out on purpose of the listing's shape: files are rebuilt from chosen
      // fields. Size and address appear once the content is there.
      const describe = (report: Report) => ({
        ...report,
        files: report.files.map(({ filename, mimeType, content }, index) => ({
          filename,
          mimeType,
          size: content?.length,
          url: content && getFileAddress(request, report, index),
        })),
      });
      return { body: reports.map(describe) };
    },
    [`PUT ${reportsPath}/:id/files/:index`]: takeUpTo(largestFileBytes, (request) => {
      const { report, file } = findFile(request);
      if (request.query.get('signature') !== file.signature)
        throw new RequestError(403, 'The signature is wrong');
      // Time runs from the arrival of the report, not from an earlier upload, and exactly 15
      // minutes still pass. Until then a second upload replaces the first.
      if (now() - report.receivedAt > uploadTimeMs) throw new RequestError(403, 'The address has expired');
      file.content = request.body;
      // The report was counted without this content, so the limit of bytes has to be checked
      // again.
      forgetOldest();
      return {};
    }),
    [`GET ${reportsPath}/:id/files/:index`]: (request) => {
      const { content, mimeType } = findFile(request).file;
      if (!content) throw new RequestError(404, 'The file has not arrived');
      // Nothing that a browser would run, such as SVG.
      const type = /^(image|video)\/\w+$/.test(mimeType) ? mimeType : 'application/octet-stream';
      // `nosniff` keeps a browser from guessing another type than the one sent, and the `sandbox`
      // policy stops scripts should the file be opened as a page.
      return {
        body: content,
        type,
        headers: { 'x-content-type-options': 'nosniff', 'content-security-policy': 'sandbox' },
      };
    },
  };
};
