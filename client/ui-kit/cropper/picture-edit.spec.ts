import { PictureEdit } from './picture-edit';

function setUp(stored?: string) {
  let isUp = true;
  const calls: string[] = [];
  const call = async (name: string) => {
    calls.push(name);
    if (!isUp) {
      throw new Error('The service is down.');
    }
  };
  const edit = new PictureEdit({ upload: (data) => call(`upload ${data}`), remove: () => call('remove') });
  edit.show(stored);
  return { edit, calls, setUp: (value: boolean) => (isUp = value) };
}

describe('PictureEdit', () => {
  it('shows what the service has after a failure, and keeps the crop for another try', async () => {
    const { edit, calls, setUp: service } = setUp('stored');
    edit.cropped('crop');
    expect(edit.preview()).toBe('crop');
    service(false);
    await edit.save();
    expect([edit.preview(), edit.isUploading()]).toEqual(['stored', false]);
    service(true);
    await edit.save();
    expect(edit.preview()).toBe('crop');
    await edit.save();
    expect(calls).toEqual(['upload crop', 'upload crop']);
  });

  it('empties its place at once, and shows the picture again if it could not be removed', async () => {
    const { edit, setUp: service } = setUp('stored');
    service(false);
    const removal = edit.remove();
    expect(edit.preview()).toBeUndefined();
    await removal;
    expect(edit.preview()).toBe('stored');
  });

  it('is emptied by "Cancel", but not by a click beside the cropper', () => {
    const { edit } = setUp('stored');
    edit.cropped('crop');
    edit.close();
    expect(edit.preview()).toBe('crop');
    edit.cancel();
    expect(edit.preview()).toBeUndefined();
  });
});
