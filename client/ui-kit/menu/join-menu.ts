import { CdkMenu, CdkMenuItem } from '@angular/cdk/menu';
import { Signal, effect, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

/**
 * Lets the keyboard reach menu items of a component inside a menu, which by itself finds only those of its
 * own template. Call it in a constructor.
 */
export function joinMenu(items: Signal<readonly CdkMenuItem[]>): void {
  const menu = inject(CdkMenu);
  const join = () => {
    const own = items();
    const others = menu.items.filter((item) => !own.includes(item));
    if (own.length && menu.items.length !== own.length + others.length) {
      menu.items.reset([...others, ...own].sort(byPlaceInPage));
      menu.items.notifyOnChanges();
    }
  };
  effect(join);
  menu.items.changes.pipe(takeUntilDestroyed()).subscribe(join);
}

function byPlaceInPage(a: CdkMenuItem, b: CdkMenuItem): number {
  const position = a._elementRef.nativeElement.compareDocumentPosition(b._elementRef.nativeElement);
  return position & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1;
}
