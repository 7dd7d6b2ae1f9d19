import { RunningService } from '../../service/service';
import { accessibilityFindings } from '../support/accessibility-findings';
import { expect, test } from '../support/fixtures';
import { seeToast } from '../support/toast';

// On a busy machine each step takes a while.
test.slow();

const OLDER = 150;

/** Sign-ins of yesterday, so that the list has a second page. */
function addOlderSignIns({ context: { db } }: RunningService): void {
  const ann = db.get<{ id: string; org: string }>(
    `SELECT users.id, org_id AS org FROM users JOIN persons ON persons.id = person_id
     WHERE email = 'ann@northwind.example' ORDER BY users.rowid`,
  );
  for (let number = 1; number <= OLDER; number++) {
    db.run(
      `INSERT INTO sign_in_events
         (id, org_id, user_id, name, event_type, status, happened_at, ip_address, location, words)
       VALUES (?, ?, ?, 'Ann Keller', ?, 'Success', ?, '198.51.100.7', 'Unknown', 'ann keller')`,
      String(number),
      ann?.org ?? '',
      ann?.id ?? '',
      `Login ${number}`,
      new Date(Date.now() - 86_400_000 - number * 1000).toISOString(),
    );
  }
}

test('an admin finds who has failed to sign in, and no entry is missing after a failure', async ({
  openAs,
  service,
}) => {
  addOlderSignIns(service);
  await fetch(`${service.url}/adminapi/v1/stytch/passwords/authenticate`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({
      email_address: 'mara@northwind.example',
      password: 'wrong',
      organization_id: 'organization-northwind',
    }),
  });
  // A link leads to the history of one file.
  const ann = await openAs(undefined, '/?auditFileId=plan&auditFileName=plan.pdf');
  await expect(ann.getByRole('button', { name: 'Remove file filter plan.pdf' })).toBeVisible();
  await expect(ann.getByRole('group', { name: 'Summary' })).toContainText('Views0');
  await expect(ann).not.toHaveURL(/auditFile/);
  await ann.getByRole('tab', { name: 'Sign-ins' }).click();
  const table = ann.getByRole('grid', { name: 'Sign-ins' });
  await expect(table.getByRole('row', { name: 'Mara' })).toContainText('Failed Password Login');
  expect(await accessibilityFindings(ann)).toEqual([]);

  const isSecondPage = (data: string | null) => data?.includes('"skip":100') ?? false;
  let failures = 0;
  await ann.route('**/audit/events/search', (route) =>
    isSecondPage(route.request().postData()) && failures++ === 0
      ? route.fulfill({ status: 400 })
      : route.continue(),
  );
  await table.hover();
  await ann.mouse.wheel(0, 20_000);
  await seeToast(ann, 'Failed to load audit entries');
  await ann.mouse.wheel(0, -500);
  // Waits for the wheel, whose scrolling takes a moment. Rows are drawn before they come into view.
  await expect(table.getByText('Login 85', { exact: true })).toBeInViewport();
  await ann.mouse.wheel(0, 20_000);
  await expect(table).toHaveAttribute('aria-rowcount', String(OLDER + 2));

  await ann.getByLabel('Search Audits').fill('mara');
  await expect(table).toHaveAttribute('aria-rowcount', '2');
});
