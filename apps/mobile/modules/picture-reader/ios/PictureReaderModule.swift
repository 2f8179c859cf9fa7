import CoreImage
import ExpoModulesCore
import Vision

/// Reads the codes and the text on a picture. It is asked and answers as the libraries that Android has for it.
public class PictureReaderModule: Module {
  public func definition() -> ModuleDefinition {
    Name("PictureReaderModule")

    // Text takes seconds, and all modules share the usual queue.
    AsyncFunction("scan") { (picture: URL) in try readCodes(on: picture) }
      .runOnQueue(.global(qos: .userInitiated))

    AsyncFunction("recognize") { (picture: URL, _: String) in try readText(on: picture) }
      .runOnQueue(.global(qos: .userInitiated))
  }
}

private func readCodes(on picture: URL) throws -> [[String: Any]] {
  let request = VNDetectBarcodesRequest()
  try VNImageRequestHandler(url: picture).perform([request])
  return (request.results ?? []).map { code in
    ["value": code.payloadStringValue ?? "", "format": code.symbology == .qr ? 256 : 0]
  }
}

private func readText(on picture: URL) throws -> [String: Any] {
  guard let image = CIImage(contentsOf: picture, options: [.applyOrientationProperty: true]) else {
    throw CocoaError(.fileReadCorruptFile)
  }
  let request = VNRecognizeTextRequest()
  request.recognitionLanguages = ["zh-Hans", "en-US"]
  // It would make words of article numbers.
  request.usesLanguageCorrection = false
  try VNImageRequestHandler(ciImage: image).perform([request])
  let found = (request.results ?? []).compactMap { $0.topCandidates(1).first }
  let lines = found.map { line -> [String: Any] in
    ["text": line.string, "elements": findWords(of: line, on: image.extent.size)]
  }
  return ["blocks": [["lines": lines]]]
}

private func findWords(of line: VNRecognizedText, on size: CGSize) -> [[String: Any]] {
  line.string.split(separator: " ").compactMap { word -> [String: Any]? in
    guard let box = try? line.boundingBox(for: word.startIndex..<word.endIndex) else { return nil }
    let corners = [box.topLeft, box.topRight, box.bottomRight, box.bottomLeft].map { corner in
      // In parts of the picture, and from its lower edge.
      ["x": corner.x * size.width, "y": (1 - corner.y) * size.height]
    }
    return ["text": String(word), "cornerPoints": corners]
  }
}
