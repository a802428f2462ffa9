/*
 * Lists the faces that a member can use in a dialog, and lets the member add and delete own ones.
 * The fixed sets are built once when the module loads and are the same for everybody; own faces
 * are rows with the uid of their owner.
 */
import type { FaceSets, MyFace } from '../../src/page-dialog/index/faces/faces.dto'
import { attachmentUrl, staticUrl } from '../base/addresses'
import { faces } from '../data/faces'
import type { Routes } from '../routing'
import { Refusal, signedIn, success, whole } from '../routing'
import { saveUpload } from '../site/saveUpload'
import manifest from '../static/samples/manifest.json' with { type: 'json' }

const normal = manifest.faces.map(({ file, name }) => ({ pic: staticUrl(file), name }))
const superfaces = ['like', 'love', 'haha', 'yay', 'wow', 'sad', 'angry']
const MAX_FACES = 200

const myFace = ({ id, path }: typeof faces.$inferSelect): MyFace => ({ id, attach: path, resource: attachmentUrl(path) })

export const routes: Routes = {
  'face/getface'(call): FaceSets {
    const { uid } = signedIn(call)
    return { normal, super: superfaces, myface: call.data.rows(faces, { uid }).map(myFace).reverse() }
  },

  async 'face/upload'(call) {
    const { uid } = signedIn(call)
    // Checked before saveUpload, so a refused request stores no picture. With 199 faces one more
    // is accepted, with 200 none.
    if (call.data.count(faces, { uid }) >= MAX_FACES)
      throw new Refusal(`最多添加${MAX_FACES}个表情`)
    const { path } = await saveUpload(call, 'image')
    // The row is added only once saveUpload has given a path, so a failed upload leaves no face
    // without a picture.
    return success(myFace(await call.data.whenFree(() => call.data.add(faces, { uid, path }))))
  },

  'face/delete'(call) {
    const { uid } = signedIn(call)
    // The uid in the condition keeps members from removing the faces of others.
    if (!call.data.remove(faces, { id: whole(call.params.fid), uid }))
      throw new Refusal('表情不存在')
    return success('已删除')
  },
}
